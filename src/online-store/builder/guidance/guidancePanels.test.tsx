// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { buildPremiumAssistantReport } from "./assistant";
import { buildPremiumMaturityStudio } from "./maturity";
import { PremiumBuilderAssistant } from "./PremiumBuilderAssistant";
import { PremiumMaturityStudioPanel } from "./PremiumMaturityStudioPanel";
import { PremiumPublishReviewDialog } from "./PremiumPublishReviewDialog";
import { buildPremiumPublishReview } from "./publishReview";
import { chain, changePage, changeSettings, designShop } from "./testing/designedShop";

const show = prepareTestPage();
/**
 * Both changes leave something open that the quality audit calls important without blocking the
 * publication: "Pan" has 3 letters where a clear hero title needs 12, and the empty description
 * misses the range of 80 to 170.
 */
const unfinished = chain(changePage("home", { seo: { description: "" } }), changeSettings("hero", { title: "Pan" }));

test("before publishing, the owner reads what buyers will get and goes to what is missing", () => {
  const [onCancel, onConfirm, onOpenPlace] = [vi.fn(), vi.fn(), vi.fn()];
  const listen = { onCancel, onConfirm, onOpenPlace };
  show(<PremiumPublishReviewDialog review={buildPremiumPublishReview(designShop(unfinished))} {...listen} />);
  const dialog = find('[role="dialog"]');
  // `textContent` joins neighbouring elements without a blank, so the title and the path run
  // together here.
  expect(dialog.textContent).toContain("Por encargo/por-encargo · 5 secciones visibles");
  click(findButton("Hero con titulo claro"));
  // The row itself names only the page and the section. The "design" panel is the default that the
  // audit fills in for its accessibility rows.
  expect(onOpenPlace).toHaveBeenCalledWith({ panelId: "design", pageId: "home", targetId: "hero" });
  click(findButton("Confirmar publicacion"));
  click(findButton("Cerrar revision de publicacion"));
  expect([onConfirm, onCancel].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);

  // A hidden main page fails the validation itself, so this review can't be confirmed, unlike the
  // one above, which had only quality warnings.
  const incomplete = designShop(changePage("about", { visible: false }));
  show(<PremiumPublishReviewDialog review={buildPremiumPublishReview(incomplete)} {...listen} />);
  expect(findButton("Confirmar publicacion").disabled).toBe(true);
});

test("the assistant counts what is missing, and leads there once it is open", () => {
  const onApplySuggestion = vi.fn();
  const assistant = buildPremiumAssistantReport(designShop(unfinished));
  // The panel doesn't keep its own open state. Each toggle draws it again with the opposite value,
  // as its parent would.
  const draw = (open: boolean) =>
    show(
      <PremiumBuilderAssistant
        assistant={assistant}
        open={open}
        onApplySuggestion={onApplySuggestion}
        onToggle={() => draw(!open)}
      />,
    );
  draw(false);
  const toggle = findButton(`Asistente${assistant.suggestionCount}`);
  expect(toggle.getAttribute("aria-expanded")).toBe("false");
  click(toggle);
  expect(toggle.getAttribute("aria-expanded")).toBe("true");
  click(findButton("Abrir SEO"));
  expect(onApplySuggestion).toHaveBeenCalledWith(expect.objectContaining({ panelId: "seo", pageId: "home" }));
  // Without `cancelable`, `defaultPrevented` would stay false whatever the handler does.
  const press = new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true });
  act(() => void findButton("Abrir SEO").dispatchEvent(press));
  // The designer's window closes with the same key, unless somebody has used it.
  expect(press.defaultPrevented).toBe(true);
  expect(toggle.getAttribute("aria-expanded")).toBe("false");
  expect(document.activeElement).toBe(toggle);
});

test("the study offers what a store hasn't got, and shows an empty pillar too", () => {
  const onAction = vi.fn();
  // Audits look for sections among the shown ones, so hiding the FAQ is enough to have it offered
  // again.
  const shop = designShop(changeSettings("faq", {}, { visible: false }));
  show(<PremiumMaturityStudioPanel studio={buildPremiumMaturityStudio(shop)} onAction={onAction} />);
  click(findButton("Agregar FAQ"));
  expect(onAction).toHaveBeenCalledWith(expect.objectContaining({ id: "add-faq", presetId: "faq-shopping-safe" }));
  expect(document.body.textContent).toContain("Responsive real0%");
  // The score is 0, yet the bar keeps a width of 4%, so that it can still be seen.
  expect(find<HTMLElement>('[style="width: 4%;"]')).toBeTruthy();
});
