#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>

#include "game/online/OnlineScreen.h"
#include "game/online/players/ServerQueryApi.h"

namespace vorel {
class ImagePack;
}

namespace game {

class ServerQueryClient;

enum class HubPage {
    Register,
    Rename,
    List,
    Search,
    SearchResult,
    RequestSent,
    Pending,  // somebody asks to be the player's friend
    Accepted,
    Record,  // a friend or an applicant, who can be removed
    RemoveConfirm,
    Error,
    Intro,
    Points,
    PointsDone,
    Arrivals,
    Arrival,
};

/// One page of the hub, where the player keeps pen friends. A page leads on by opening another.
class PagedMainScreen : public OnlineScreen {
public:
    /// The record is the player whom the page is about.
    explicit PagedMainScreen(HubPage page, ServerQueryRecord record = {});

    /// A message, or the error page for one of two parts. The argument fills its place.
    static vorel::Ref<ScreenBase> ShowServerError(const vorel::Text& message,
                                                  const vorel::Text& argument = nullptr);
    /// The newest player of the server, around x. Answers where it can be touched; nothing: there is none.
    static std::optional<vorel::IntRect> DrawLatestRecordCard(vorel::Graphics2D& g,
                                                              const vorel::ImagePack& pictures, int x, int y);
    /// Null: they can't be loaded, and the pages do without.
    static vorel::Ref<vorel::ImagePack> LoadImages();

    HubPage GetPage() const { return page; }

private:
    // The places of the cursor
    enum { Yes, No };
    enum { Field, Submit, OwnNumber };
    enum { RowsPerPage = 5, LetterRow = RowsPerPage, AboutButton, ShareButton };

    // In frames
    static constexpr int32_t IntroDelay = 24, RevealFrames = 50, GlintFrame = 30;

    /// What a place of the list stands for.
    struct Slot {
        const ServerQueryRecord* record;  // null: it is free
        std::span<const ServerQueryRecord>
            letters;  // that it tells of: to the player, or a free one from them

        bool IsApplicant() const { return record && !letters.empty(); }
    };

    // PagedMainScreen.cpp
    bool Start() override;
    void UpdateIdle() override;
    Labels GetIdleLabels() const override;
    bool OnBackKey() override;

    void Open(HubPage next, const ServerQueryRecord& about = {});
    void GoOn(HubPage next);
    std::optional<int32_t> TakeAnswer();
    ServerJob::OnFailure ShowFailure();
    void Refresh(std::function<void()> first, std::function<void()> then);
    void BeginTyping(const vorel::Text& caption, int32_t longest, int32_t mode);
    void ShareOwnNumber();

    void UpdateForm();
    void SubmitName();
    void SubmitSearch();
    void FetchList();
    void UpdateList();
    void MoveInList();
    int32_t CountListPages() const;
    int32_t CountRows() const;
    Slot GetSlot(int32_t row) const;
    void UpdateQuestion();
    void AnswerYes();
    void UpdatePending();
    void UpdateOffer();
    void AcceptOffer();
    void UpdateResult();

    // HubDrawing.cpp
    void DrawContent(vorel::Graphics2D& g) override;
    void DrawPicture(vorel::Graphics2D& g, int32_t entry, int x, int y, int32_t time = 0) const;
    void DrawTokens(vorel::Graphics2D& g, int32_t tokens, int x, int y) const;
    void DrawAnswers(vorel::Graphics2D& g, const vorel::Text& yes, const vorel::Text& no, int y) const;
    void DrawField(vorel::Graphics2D& g, int y, const vorel::Text& placeholder) const;
    void DrawSubmit(vorel::Graphics2D& g, const vorel::Text& label) const;
    void DrawNameForm(vorel::Graphics2D& g);
    void DrawSearchForm(vorel::Graphics2D& g);
    void DrawList(vorel::Graphics2D& g);
    void DrawListHeading(vorel::Graphics2D& g, const CaptionLayout::Area& area) const;
    void DrawSlot(vorel::Graphics2D& g, int32_t row, const vorel::IntRect& box) const;
    static void DrawLetters(vorel::Graphics2D& g, const vorel::Text& text,
                            std::span<const ServerQueryRecord> letters, vorel::IntRect box);
    CaptionLayout::Area DrawCard(vorel::Graphics2D& g, const vorel::Text& above, const vorel::Text& below);
    void DrawQuestion(vorel::Graphics2D& g);
    void DrawError(vorel::Graphics2D& g);
    void DrawIntro(vorel::Graphics2D& g);
    void DrawOffer(vorel::Graphics2D& g) const;
    void DrawOfferPanel(vorel::Graphics2D& g, const vorel::IntRect& box) const;
    void DrawResult(vorel::Graphics2D& g);

    const HubPage page;
    ServerQueryClient& client;
    ServerQueryRecord record;
    vorel::Ref<vorel::ImagePack> pictures;

    int32_t frames = 0;  // of the page's show, which the player can cut short
    int32_t listPage = 0;
    int32_t tokens = 0;            // that a result brings
    vorel::Text text = u"";        // what was typed; of an error, its first part
    vorel::Text secondText = u"";  // and its second
    bool awaitsNextApplicant = false;
};

}  // namespace game
