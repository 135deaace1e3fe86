#include "stage/screen/video_player.h"

namespace stage {

STAGE_REGISTER(VideoPlayer);

void VideoPlayer::Prepare() {
    if (_target) std::fill_n(_target->Write().data(), _target->Pixels().size(), Pixel{0, 0, 0, 255});
    _isPrepared = true;
}

void VideoPlayer::Play() {
    if (!_isPrepared) Prepare();
    _isPlaying = true;
}

}  // namespace stage
