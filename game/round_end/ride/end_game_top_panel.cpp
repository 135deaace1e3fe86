/*
 * Drives the level bar and the reward counters above the ride. On loading, the controller takes
 * the experience from before the round and adds the round's gain. After a delay, it fills the bar
 * level by level, and each step of the bar's tween checks the milestones. The counters are copies
 * of one hidden template and are targets for flying items until the ride finishes. Chest counters
 * also exist from the start, but become a target in PrepareChestCounters. _level, _experience and
 * _isFilling carry the state from one fill to the next.
 */
#include "game/round_end/ride/end_game_top_panel.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "framework/core/operations_queue.h"
#include "framework/core/utilities.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_aggregator.h"
#include "game/player/user_level_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round_end/ride/end_game_top_panel_view.h"
#include "game/round_end/ride/level_span.h"
#include "game/round_end/ride/ride_speed.h"
#include "game/round_end/ride/round_rewards.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

STAGE_REGISTER(EndGameCurrencyView);
STAGE_REGISTER(LevelMilestoneView);
STAGE_REGISTER(PlayerBingoRankView);
REGISTER_SCREEN(EndGameTopPanelView, EndGameTopPanelController);

namespace {

// The types that get a counter each. Chests and experience register their targets separately, and
// trophies are left out if the round brought none.
constexpr ItemType Counted[] = {ItemType::Coins, ItemType::BingoCredits, ItemType::PowerUp, ItemType::Gems,
    ItemType::Collectible, ItemType::Trophies};
constexpr std::size_t MostChestCounters = 3;
// Seconds until all gifts of a milestone have started to fly, and seconds that each gift flies.
constexpr float MilestoneSpawn = 0.2f, MilestoneFlight = 0.35f;

// Returns a callback that shows the loaded icon in the counter.
SpriteCallback ShowIconIn(const stage::Ref<EndGameCurrencyView>& counter) {
    return [counter](const Result<stage::Sprite>& icon) {
        if (counter && icon.HasData()) counter->SetIcon(icon.SharedData());
    };
}

}  // namespace

// With minimums of 100 and 250 points, Begin is 100 and Length is 150, so 175 points give a part
// of 0.5. If either level has no data, the span is empty and PartAt returns 1.
LevelSpan LevelSpan::Of(const UserLevelFeature& levels, int level) {
    const pellavo::Level* const present = levels.GetLevelData(level);
    const pellavo::Level* const next = levels.GetLevelData(level + 1);
    if (!present || !next) return {};
    return {static_cast<double>(present->min_xp()), static_cast<double>(next->min_xp()) - present->min_xp()};
}

void EndGameCurrencyView::PlayCurrencyCountingAnimation(
    std::int64_t amount, float seconds, std::function<void()> onComplete) {
    const auto show = [this](std::int64_t value) {
        _amount.Set(value);
        // Check whether the text still exists. When the screen is destroyed, the count jumps to its end and calls this
        // function, but the text may already be gone.
        if (_amountText) _amountText->SetText(CurrencyUtils::FormatCurrencyDefault(value, 10000));
    };
    _amount.Count(amount, seconds, show, std::move(onComplete));
}

void EndGameCurrencyView::HideUntilAppear(bool hasNumber) {
    _group->SetAlpha(0);
    _number->SetActive(hasNumber);
}

void EndGameCurrencyView::Appear() { Tweens().Register(stage::Tween::Fade(_group, 1, _appearDuration)); }

void EndGameCurrencyView::CountDoubledAmount(std::int64_t amount, float seconds) {
    _double->Show();
    _double->GetTransform().SetLocalScale({0, 0, 1});
    // The second count waits until the sign has its full size. Nothing waits for that count, so
    // its callback is empty.
    Tweens()
        .Register(stage::Tween::Scale(*_double, 1, _doubleDuration).SetEase(stage::Ease::OutBack))
        .OnComplete([this, amount, seconds] { PlayCurrencyCountingAnimation(amount, seconds, {}); });
}

void EndGameCurrencyView::OnBaseMonoDestroy() {
    // The count runs in _amount, outside Tweens(), and its callback uses this view. End it before
    // the base class cleans up.
    _amount.Stop();
    BaseView::OnBaseMonoDestroy();
}

void LevelMilestoneView::Initialize(float place, float progress) {
    _place = place;
    _checkmark->SetActive(progress >= place);
    GetRect()->SetAnchors({place, 0.5f}, {place, 0.5f});
}

// Called for each step of the bar's tween. The checkmark also records that the gift has flown, so
// later steps don't start it again. Inactive views are skipped because they may still hold the
// place of a milestone from an earlier level.
void LevelMilestoneView::CheckMilestoneProgress(float progress) {
    if (!GetObject().IsActive() || _checkmark->IsActive() || progress < _place) return;
    _checkmark->Show();
    _packageView->StartCurrencyAnimation({.EffectDuration = MilestoneFlight, .SpawnDuration = MilestoneSpawn});
}

void LevelMilestoneView::ShowGift() {
    for (const auto& row : _packageView->Pairs())
        if (row->Icon()) return _icon->SetSprite(row->Icon()->GetSprite());
}

void PlayerBingoRankView::SetBingoRank(int place) { _titleTxt->SetText(DisplayWithSuffix(place)); }

void PlayerBingoRankView::PlayAnimation(std::function<void()> onComplete) {
    const float seconds = RideSpeed::Of(*this).Seconds(_animTime);
    _prize->SetAlpha(0);
    _container->GetObject().Show();
    // Start in the middle of the screen.
    _container->SetPosition({});
    _container->SetLocalScale({_initialScale, _initialScale, 1});
    Tweens().Register(stage::Tween::MoveAnchored(_container, {}, seconds).SetEase(stage::Ease::OutCubic));
    Tweens()
        .Register(stage::Tween::Scale(_container, 1, seconds).SetEase(stage::Ease::OutBack))
        .OnComplete([this, onComplete = std::move(onComplete)] {
            // The callback doesn't wait for the prizes, so the next bingo can begin while these
            // are still fading in.
            ShowPrize();
            onComplete();
        });
}

void PlayerBingoRankView::ShowPrize() {
    const float seconds = RideSpeed::Of(*this).Seconds(_currencyAnimTime);
    _prize->SetAlpha(1);
    float begin = 0;
    for (const auto& row : _packageView->Pairs()) {
        auto& group = row->GetObject().FindOrAdd<stage::CanvasGroup>();
        group.SetAlpha(0);
        // Each row starts half a fade after the one before. With fades of 0.3 seconds, the rows
        // start at 0, 0.15 and 0.3.
        Tweens().Register(stage::Tween::Sequence().Insert(begin, stage::Tween::Fade(&group, 1, seconds)));
        begin += seconds / 2;
    }
    const auto rows = static_cast<float>(_packageView->Pairs().size());
    // Let the prizes rise to their usual place. The more prizes there are, the further down they start.
    const auto place = _prize->GetRect();
    // Remember the usual place before moving away from it, since the tween has to end there. With
    // the default offset of 80, two prizes start 160 lower.
    const stage::Vector2 top = place->AnchoredPosition();
    place->SetAnchoredPosition({top.x, top.y - _currencyAnimOffset * rows});
    Tweens().Register(stage::Tween::MoveAnchoredY(place, top.y, _currencyAnimTime * rows));
    _packageView->StartCurrencyAnimation({.ParticleAmount = 0, .EffectDuration = seconds, .SpawnDuration = seconds});
}

void EndGameTopPanelView::Initialize(int level, float progress) {
    _lvlText->SetText(std::to_string(level));
    _currentXpProgressBar->SetFillAmount(progress);
    // Both bars start equal. TweenProgressTo moves this one alone, so the part that sticks out is
    // the gain.
    _gainedXpProgressBar->SetFillAmount(progress);
}

void EndGameTopPanelView::TweenProgressTo(float progress, std::function<void()> onComplete) {
    const auto fill = [this](float amount) {
        _gainedXpProgressBar->SetFillAmount(amount);
        for (const auto& milestone : _milestoneViews) milestone->CheckMilestoneProgress(amount);
    };
    Tweens()
        .Register(stage::Tween::Value(Progress(), progress, RideSpeed::Of(*this).Seconds(_tweenProgressAnimTime), fill)
                      .SetTarget(this))
        .OnComplete(std::move(onComplete));
}

const pellavo::GameSummaryResponse& EndGameTopPanelController::Summary() const {
    return *GetFeature<EndGameSummaryFeature>()->Data().Response;
}

void EndGameTopPanelController::OnViewLoaded() {
    // The player's level and experience don't include this round yet.
    const auto levels = GetFeature<UserLevelFeature>();
    _level = levels->Userlevel();
    const int gained = Summary().deltas().xp();
    // The gain in the summary is already doubled, so half of it is held back for ShowDoubleXp. Of
    // 101 points, 50 are added here and 51 there.
    _experience = levels->UserExp() + (Summary().has_doublexp() ? gained / 2 : gained);
    ShowLevel(levels->GetUserLevelProgress());
    View()->_counter->GetObject().Hide();
    View()->_bingoRankView->GetObject().Hide();
    AddCounters();
    Keep(GetFeature<EndGameSummaryFeature>()->OnRideFinished.Subscribe([this] { _counters.End(); }));
    GetTimerService()->StartTimer(View()->delayBeforeUpdateXpBar, WhileAlive([this] { Fill(); }));
}

void EndGameTopPanelController::ShowLevel(double part) {
    View()->Initialize(_level, static_cast<float>(part));
    ShowMilestones(part);
}

// Runs again for each new level, with the same views. Milestones go to the views in order, and
// surplus views are hidden. A level without a length has no scale to place milestones on, so it
// shows none. Milestones that `part` has already passed start with a checkmark.
void EndGameTopPanelController::ShowMilestones(double part) {
    const auto& levels = Summary().levels();
    const auto level = std::ranges::find(levels, _level, [](const auto& entry) { return entry.id(); });
    const LevelSpan span = LevelSpan::Of(*GetFeature<UserLevelFeature>(), _level);
    int index = 0;
    for (const auto& view : View()->_milestoneViews) {
        const bool isThere = span.Length > 0 && level != levels.end() && index < level->milestones_size();
        view->GetObject().SetActive(isThere);
        if (!isThere) continue;
        const auto& milestone = level->milestones(index++);
        view->Initialize(static_cast<float>(span.PartAt(milestone.xp())), static_cast<float>(part));
        GetService<InventoryBingoService>()->Display(
            ItemsAggregator::Aggregate(milestone.items()), *view->PackageView(), [view](const Result<>&) {
                if (view) view->ShowGift();
            });
    }
}

// Fills to the end of this level at most, then calls itself for the rest. For a level from 100 to
// 250 and 280 points, the part is 1.2: the bar fills to 1, the next level starts at 0, and the
// following call continues to 280 there. On the last level the part is 1 and Length is 0, so the
// bar fills up and no new level begins.
void EndGameTopPanelController::Fill() {
    const LevelSpan span = LevelSpan::Of(*GetFeature<UserLevelFeature>(), _level);
    const double part = span.PartAt(_experience);
    const bool isNewLevel = part >= 1 && span.Length > 0;
    const float target = static_cast<float>(std::min(part, 1.0));
    // A running fill isn't disturbed, because its end calls Fill again, which then sees the latest
    // _experience. Otherwise, stop once the bar has reached the target. A due level-up goes on
    // even if the bar is already full.
    if (_isFilling || (!isNewLevel && View()->Progress() >= target)) return;
    _isFilling = true;
    View()->TweenProgressTo(target, WhileAlive([this, isNewLevel] {
        // Clear this before the call below, or that call would return at once.
        _isFilling = false;
        if (isNewLevel) {
            ++_level;
            ShowLevel(0);
        }
        Fill();
    }));
}

void EndGameTopPanelController::ShowDoubleXp() {
    const int gained = Summary().deltas().xp();
    // With an odd gain, this half includes the point that the division in OnViewLoaded dropped.
    _experience += gained - gained / 2;
    Fill();
}

void EndGameTopPanelController::AddCounters() {
    AddChestCounters();
    const auto isWeekly = WeeklyTournamentsOf(GetFeature<GameContentFeature>()->GameContent());
    const bool hasTrophies = TrophiesOf(Summary(), isWeekly) > 0;
    for (const ItemType type : Counted) {
        if (type == ItemType::Trophies && !hasTrophies) continue;
        const auto counter = ShowCopy(*View()->_counter);
        GetService<InventoryBingoService>()->GetCurrencySprite(IconOf(type), ShowIconIn(counter));
        AddFlightTarget(type, *counter, [counter](std::int64_t amount, float seconds, std::function<void()> done) {
            if (counter) counter->PlayCurrencyCountingAnimation(amount, seconds, std::move(done));
        });
    }
    // Experience has no number to count here, as Fill shows it on the bar. Report the end at once.
    const auto ignore = [](std::int64_t, float, const std::function<void()>& done) { done(); };
    _counters += GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(ItemType::Xp,
        {.TargetTransform = View()->_star, .ViewTransform = View()->_star, .CurrencyCountingAnimation = ignore});
}

void EndGameTopPanelController::AddFlightTarget(ItemType type, const EndGameCurrencyView& counter,
    std::function<void(std::int64_t, float, std::function<void()>)> count) {
    _counters += GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(
        type, {.TargetTransform = counter.Icon()->GetRect(),
                  .ViewTransform = counter.GetRect(),
                  .CurrencyCountingAnimation = std::move(count)});
}

// Adds a hidden counter for each kind of chest, up to MostChestCounters. All chests fly to the first counter, and all
// counters appear when the first chests land.
void EndGameTopPanelController::AddChestCounters() {
    auto chests = ChestsByKind(Summary());
    chests.resize(std::min(chests.size(), MostChestCounters));
    // Decided for all counters together. Kinds with 1 and 3 chests both show a number. With 1 and
    // 1, neither does unless the chests are doubled.
    const bool hasNumbers =
        AreChestsDoubled() || std::ranges::any_of(chests, [](const auto& chest) { return chest.amount() > 1; });
    for (const pellavo::Item& chest : chests) {
        const auto counter = _chestCounters.emplace_back(ShowCopy(*View()->_counter));
        counter->HideUntilAppear(hasNumbers);
        GetFeature<ChestFeature>()->LoadItemSprite(chest, Style::WhiteBold, ShowIconIn(counter));
    }
}

bool EndGameTopPanelController::AreChestsDoubled() const {
    return HasDoubledChests(Summary(), GetFeature<EndGameSummaryFeature>()->PrizesOfLevels());
}

void EndGameTopPanelController::PrepareChestCounters() {
    if (_chestCounters.empty()) return;
    // The flag is shared because copies of this callback must agree on whether the chests were
    // counted. The first landing shows the full amounts from the summary.
    const auto count = [chests = ChestsByKind(Summary()), counters = _chestCounters, isDouble = AreChestsDoubled(),
                           isCounted = std::make_shared<bool>(false)](
                           std::int64_t, float seconds, const std::function<void()>& done) {
        // Count the chests only once, although this function is called for each flight that lands here. Chests from the
        // street, from milestones and from bingos arrive separately.
        if (std::exchange(*isCounted, true)) return done();
        // Index i means the same kind in both lists, because AddChestCounters creates the counters
        // in the order of ChestsByKind. There can be more kinds than counters: of five kinds, the
        // first three are counted.
        for (std::size_t i = 0; i < counters.size(); ++i) {
            if (!counters[i]) continue;
            counters[i]->Appear();
            const std::int64_t amount = chests[i].amount();
            counters[i]->PlayCurrencyCountingAnimation(
                amount, seconds, [counter = counters[i], amount, seconds, isDouble] {
                    if (counter && isDouble) counter->CountDoubledAmount(amount, seconds);
                });
        }
        done();
    };
    AddFlightTarget(ItemType::Chest, *_chestCounters.front(), count);
}

void EndGameTopPanelController::ShowBingos(ResultCallback onComplete) {
    OperationsQueue queue = CreateOperationQueue();
    for (const auto& payout : Summary().payouts()) {
        // Skip invalid places.
        if (payout.rank() < 1) continue;
        const auto badge = ShowCopy(*View()->_bingoRankView);
        badge->SetBingoRank(payout.rank());
        queue.Then([this, badge, items = payout.items()](const ResultCallback& done) {
            // The result isn't examined. If the prizes fail to load, the badge still plays and the
            // queue goes on.
            const auto play = [this, badge, done](const Result<>&) {
                GetSoundService()->LoadAndPlaySound("sfx_Summary_collect_bingo");
                badge->PlayAnimation([done] { done({}); });
            };
            GetService<InventoryBingoService>()->Display(items, *badge->PackageView(), play);
        });
    }
    queue.Finally(std::move(onComplete)).Run("Show player bingos");
}

// The badges are copies, so hide the parent that holds them. The template is hidden already.
void EndGameTopPanelController::HideBingos() { View()->_bingoRankView->GetObject().Parent()->Hide(); }

}  // namespace Engine
