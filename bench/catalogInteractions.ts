import { type Interaction, openKit } from "./timeInteraction";

/** What buyers do in a store with 5,000 products. */
export const catalogInteractions: Interaction[] = [
  search("Tarjetas", "cards"),
  search("Revista", "a magazine's pages"),
];

function search(style: string, shown: string): Interaction {
  return {
    name: `Typing a letter into the search of a catalog's 5,000 products, shown as ${shown}`,
    events: ["keydown", "keypress", "beforeinput", "input"],
    open: (page, { siteUrl }) => openKit(page, siteUrl, "CatalogProducts"),
    async prepare(page) {
      await page.getByRole("radio", { name: style }).tap();
      await page.getByRole("radio", { name: "5.000 productos" }).tap();
      await page.getByRole("searchbox").focus();
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("m"),
    undo: (page) => page.keyboard.press("Backspace"),
  };
}
