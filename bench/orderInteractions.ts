import type { Page } from "playwright-core";
import type { BenchTools } from "./figure";
import { centerOf, type Interaction, openKit } from "./timeInteraction";

const TYPING = ["keydown", "keypress", "beforeinput", "input"];

/** What somebody does with the orders of years. */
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
    // A finger's press would bring that button into sight, and another one to the place of the act.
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
  // Until all are read, which a search is the last to know, the page has more to do than to answer.
  const search = page.getByLabel("Buscar pedidos");
  await search.fill("a");
  await page
    .getByRole("dialog")
    .getByText(/^\d{5} pedidos$/)
    .waitFor();
  await search.fill("");
}
