/*
 * Describes two timed interactions with a long list of customers in the kit: typing into its
 * search and opening one entry. Both prepare steps begin with showManyCustomers, which chooses the
 * large sample and waits for it, so neither is timed against a smaller list.
 */
import type { Page } from "playwright-core";
import type { BenchTools } from "./figure";
import { centerOf, type Interaction, openKit } from "./timeInteraction";

/** What somebody does with the customers of many years. */
export const customerInteractions: Interaction[] = [
  {
    name: "Typing a letter into the search of 20,000 customers",
    open: openCustomers,
    events: ["keydown", "keypress", "beforeinput", "input"],
    async prepare(page) {
      await showManyCustomers(page);
      await page.getByRole("button", { name: "Buscar cliente" }).tap();
      await page.getByRole("searchbox").focus();
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("a"),
    undo: (page) => page.keyboard.press("Backspace"),
  },
  {
    name: "Opening one of 20,000 customers after 50,000 sales",
    open: openCustomers,
    events: ["click"],
    async prepare(page) {
      await showManyCustomers(page);
      // nth counts from zero, so this is the second item of the list.
      return centerOf(page, "[data-quorvi-customers-root] li >> nth=1");
    },
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    undo: (page) => page.getByRole("button", { name: "Cerrar", exact: true }).tap(),
  },
];

function openCustomers(page: Page, { siteUrl }: BenchTools): Promise<void> {
  return openKit(page, siteUrl, "CustomersOfAStore");
}

async function showManyCustomers(page: Page): Promise<void> {
  await page.getByRole("radio", { name: "20.000" }).tap();
  // aria-setsize states the length of the whole list, so a single rendered item is enough to tell
  // that the 20,000 are there.
  await page.locator("[data-quorvi-customers-root] [aria-setsize='20000']").first().waitFor();
}
