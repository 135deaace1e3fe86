// Boost.URL, compiled into the program: one library less to install and to load.
#include <boost/url/src.hpp>
