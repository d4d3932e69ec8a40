/*
 * Describes four interactions to measure on a page with 50,000 orders: opening the dialog that
 * lists them, typing into its search, filtering them and receiving a sale. They share one page,
 * and `prepare` brings each to its starting point: the first only chooses the large number of
 * orders, while the others also open the dialog and wait until it has read everything. `act` then
 * does a single thing, and `undo`, where there is one, returns to the state before it.
 */
import type { Page } from "playwright-core";
import type { BenchTools } from "./figure";
import { centerOf, type Interaction, openKit } from "./timeInteraction";

/**
 * Typing one letter fires these in this order. The later `keyup` comes from releasing the key and
 * isn't listed.
 */
const TYPING = ["keydown", "keypress", "beforeinput", "input"];

/** What somebody does with the orders of many years. */
export const orderInteractions: Interaction[] = [
  {
    name: "Opening all orders among 50,000",
    open: openOrders,
    events: ["click"],
    async prepare(page) {
      await showManyOrders(page);
      return centerOf(page, "role=button[name='Todos los pedidos']");
    },
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    async undo(page) {
      await page.keyboard.press("Escape");
      // The next press needs the button behind the dialog, so the dialog has to be gone and not
      // just closing.
      await page.getByRole("dialog").waitFor({ state: "detached" });
    },
  },
  {
    name: "Typing a letter into the search of 50,000 orders",
    open: openOrders,
    events: TYPING,
    async prepare(page) {
      await openAllOrders(page);
      await page.getByLabel("Buscar pedidos").focus();
      // A key goes to the focused field, so no place on the screen is needed.
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("a"),
    undo: (page) => page.keyboard.press("Backspace"),
  },
  {
    name: "Filtering 50,000 orders by what became of them",
    open: openOrders,
    events: ["click"],
    async prepare(page) {
      await openAllOrders(page);
      return centerOf(page, "role=button[name='Completado']");
    },
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    // A real press would scroll to this button, and the next one back to the measured button.
    undo: (page) => page.getByRole("button", { name: "Todos", exact: true }).dispatchEvent("click"),
  },
  {
    name: "Showing a new sale among 50,000 orders",
    open: openOrders,
    events: ["click"],
    async prepare(page) {
      await openAllOrders(page);
      return { x: 0, y: 0 };
    },
    // The dialog stays open here, so the button is looked up even if it is hidden from the
    // accessibility tree. A dispatched click also reaches it when something covers it.
    act: ({ page }) =>
      page.getByRole("button", { name: "Entra una venta", includeHidden: true }).dispatchEvent("click"),
  },
];

function openOrders(page: Page, { siteUrl }: BenchTools): Promise<void> {
  return openKit(page, siteUrl, "OrdersOfAStore");
}

const showManyOrders = (page: Page) =>
  page.getByRole("region", { name: "Página de pedidos" }).getByRole("radio", { name: "50.000" }).tap();

async function openAllOrders(page: Page): Promise<void> {
  await showManyOrders(page);
  await page.getByRole("button", { name: "Todos los pedidos" }).tap();
  // Until all orders are read, the page is too busy to be measured. The search is the last to have them all.
  const search = page.getByLabel("Buscar pedidos");
  // A search makes the dialog state its number of matches. The pattern wants exactly five digits,
  // so "9999 pedidos" keeps waiting and "50000 pedidos" ends it.
  await search.fill("a");
  await page
    .getByRole("dialog")
    .getByText(/^\d{5} pedidos$/)
    .waitFor();
  await search.fill("");
}
