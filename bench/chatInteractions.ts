/*
 * Describes the timed interactions of the kit's chat, all with the same long conversation. The map
 * at the end gives every entry the same open, which loads the list of conversations and goes no
 * further. Each prepare therefore starts from that list: the first entry only locates the row, and
 * the others tap it and focus a field before anything is timed.
 */
import type { Page } from "playwright-core";
import type { BenchTools } from "./figure";
import { centerOf, type Interaction } from "./timeInteraction";

/**
 * Finds the conversation by its visible text. It is both what gets pressed and the sign that the
 * list is showing.
 */
const ROW = "[data-quorvi-chat-thread-row]:has-text('Equipo de la tienda')";
const WRITING = ["keydown", "keypress", "beforeinput", "input"];

/** What people do in a conversation with 5,000 messages. */
export const chatInteractions = (
  [
    {
      name: "Opening a conversation with 5,000 messages",
      events: ["click"],
      // 15 frames are a quarter of a second.
      frames: 15,
      prepare: (page) => centerOf(page, ROW),
      act: ({ page, place }) => page.mouse.click(place.x, place.y),
      // The row has to be back before the next round, because act clicks bare coordinates and does
      // not look for the row itself.
      async undo(page) {
        await page.locator("[data-quorvi-chat-mobile-back]").tap();
        await page.locator(ROW).waitFor();
      },
    },
    {
      name: "Typing a letter into a conversation with 5,000 messages",
      events: WRITING,
      async prepare(page) {
        const place = await openConversation(page, "[data-chat-composer] textarea");
        // The field already holds text when the timing starts, so the timed letter turns "Hol"
        // into "Hola" and undo goes back to "Hol".
        await page.keyboard.type("Hol");
        return place;
      },
      act: ({ page }) => page.keyboard.press("a"),
      undo: (page) => page.keyboard.press("Backspace"),
    },
    {
      name: "Typing a letter into the search of a conversation with 5,000 messages",
      events: WRITING,
      async prepare(page) {
        await openConversation(page, "[data-chat-composer] textarea");
        await page.getByRole("button", { name: "Opciones del chat" }).tap();
        await page.getByRole("menuitem", { name: "Buscar en chat" }).tap();
        const place = await focus(page, "[data-quorvi-chat-message-search] input");
        await page.keyboard.type("caj");
        return place;
      },
      act: ({ page }) => page.keyboard.press("a"),
      undo: (page) => page.keyboard.press("Backspace"),
    },
    {
      name: "Receiving a message in a conversation with 5,000",
      events: ["kit-chat-message"],
      frames: 3,
      prepare: (page) => openConversation(page, "[data-chat-composer] textarea"),
      // The event is dispatched on the page's window, so no key or pointer takes part. There is no
      // undo, and whatever the page adds for one event is still there for the next.
      act: ({ page }) => page.evaluate(() => dispatchEvent(new Event("kit-chat-message"))),
    },
  ] satisfies Interaction[]
).map((interaction): Interaction => ({ ...interaction, open: openChats }));

async function openChats(page: Page, { siteUrl }: BenchTools): Promise<void> {
  await page.goto(`${siteUrl}/kit/index.html?chat&mensajes=5000`);
  await page.locator(ROW).waitFor();
  // This stops keyframe animations on elements, while CSS transitions still run.
  await page.addStyleTag({ content: "* { animation: none !important }" });
}

async function openConversation(page: Page, field: string) {
  await page.locator(ROW).tap();
  return focus(page, field);
}

async function focus(page: Page, field: string) {
  await page.locator(field).focus();
  // The callers go on with the keyboard or an event, so they never use this point.
  return { x: 0, y: 0 };
}
