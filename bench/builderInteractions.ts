/*
 * Describes gestures in the store's designer for the benchmark to time: typing, leaving a field,
 * dragging and undoing. `prepare` brings the page to the state that the gesture starts from, `act`
 * is the gesture, and `undo` restores that state for another round. The `map` at the end gives
 * them all the same way of opening the page, the same device and the same number of frames.
 */
import type { Page } from "playwright-core";
import type { BenchTools } from "./figure";
import { centerOf, type Interaction } from "./timeInteraction";

const OFFICE = { viewport: { width: 1_440, height: 900 }, reducedMotion: "reduce", serviceWorkers: "block" } as const;

/** What an owner does in the designer of a store with 3,000 products, eight pages and a free layout of 120 elements. */
export const builderInteractions = (
  [
    {
      name: "Typing a letter into a title of the store's designer",
      events: ["keydown", "keypress", "beforeinput", "input"],
      prepare: focusTitle,
      act: ({ page }) => page.keyboard.press("a"),
      undo: (page) => page.keyboard.press("Backspace"),
    },
    {
      name: "Showing a title that was typed in the store's designer",
      events: ["keydown", "blur", "focusout", "focus", "focusin"],
      // Leaves a typed letter in the field that still has the focus, so that Tab has a change to
      // show when it leaves. `undo` goes back to the field and types again for the same reason.
      async prepare(page) {
        await focusTitle(page);
        await page.keyboard.press("a");
        return { x: 0, y: 0 };
      },
      act: ({ page }) => page.keyboard.press("Tab"),
      async undo(page) {
        await focusTitle(page);
        await page.keyboard.press("a");
      },
    },
    {
      name: "Dragging an element over others in the store's designer",
      events: ["dragenter", "dragover"],
      async prepare(page) {
        await page.getByRole("button", { name: "Secciones", exact: true }).click();
        await page.getByRole("button", { name: "Editar Diseno libre Flex / Grid" }).press("Enter");
        await page.getByRole("button", { name: "Diseño", exact: true }).click();
        const place = await centerOf(page, "[data-premium-layout-tree-node='card-1-text-1']");
        await page.mouse.move(place.x, place.y);
        await page.mouse.down();
        // A drag starts only once the mouse moves with its button down, so this gets it going
        // before `act`.
        await page.mouse.move(place.x, place.y - 20, { steps: 4 });
        // `act` counts from here: even rounds end 40 pixels above this place and odd ones 74
        // above. The pointer therefore moves in successive rounds without needing an `undo`.
        return place;
      },
      // Moves upwards, since the row may be the last visible one of the tree.
      act: ({ page, place, round }) => page.mouse.move(place.x, place.y - 40 - (round % 2) * 34),
    },
    {
      name: "Undoing a step in the store's designer",
      events: ["keydown"],
      // Makes a change first, since there has to be a step to undo. `undo` makes a new one after
      // each Control+z.
      async prepare(page) {
        await changeTitle(page);
        return { x: 0, y: 0 };
      },
      act: ({ page }) => page.keyboard.press("Control+z"),
      undo: changeTitle,
    },
  ] satisfies Interaction[]
).map((interaction): Interaction => ({ ...interaction, open: openDesigner, device: OFFICE, frames: 2 }));

async function openDesigner(page: Page, { siteUrl }: BenchTools): Promise<void> {
  // Has to come before `goto`, so that the setting is already stored when the page's own scripts
  // run.
  await page.addInitScript(() => localStorage.setItem("quorvi:premium-builder:experience-mode", "pro"));
  await page.goto(`${siteUrl}/kit/index.html?disenador=standard&productos=3000&elementos=120`);
  await page.getByRole("button", { name: "Diseño", exact: true }).waitFor();
  // Has to come after `goto`, because loading a page drops styles added earlier.
  await page.addStyleTag({ content: "* { animation: none !important }" });
}

async function focusTitle(page: Page) {
  await page.getByLabel("Titulo", { exact: true }).first().focus();
  return { x: 0, y: 0 };
}

/**
 * Taking the focus away at the end matters: with the field still focused, Control+z would reach
 * the field's own undo.
 */
async function changeTitle(page: Page): Promise<void> {
  await focusTitle(page);
  await page.keyboard.press("a");
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
}
