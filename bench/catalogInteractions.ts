/*
 * Describes typing one letter into a product search, once for two looks of a catalog and once for
 * two styles of online store. Both builders return the same kind of gesture: the field gets the
 * focus in `prepare`, "m" is typed in `act`, and Backspace empties the field again in `undo`.
 */
import { type Interaction, openKit } from "./timeInteraction";

/** What buyers do in a catalog with 5,000 products and in an online store with 3,000. */
export const catalogInteractions: Interaction[] = [
  search("Tarjetas", "cards"),
  search("Revista", "a magazine's pages"),
  searchOnlineStore("standard", "#premium-products [type=search]"),
  searchOnlineStore("modern-commerce", "header [type=search]"),
];

function search(style: string, shown: string): Interaction {
  return {
    name: `Typing a letter into the search of a catalog's 5,000 products, shown as ${shown}`,
    events: ["keydown", "keypress", "beforeinput", "input"],
    open: (page, { siteUrl }) => openKit(page, siteUrl, "CatalogProducts"),
    async prepare(page) {
      // Tapping works only in a browser context with touch, so these gestures can't run on a
      // device without it.
      await page.getByRole("radio", { name: style }).tap();
      await page.getByRole("radio", { name: "5.000 productos" }).tap();
      // Comes last, because tapping the choices above would take the focus away from the field.
      await page.getByRole("searchbox").focus();
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("m"),
    undo: (page) => page.keyboard.press("Backspace"),
  };
}

/** Searches in the field above the products, or in the one in the page's header. */
function searchOnlineStore(style: string, field: string): Interaction {
  return {
    name: `Typing a letter into the search of an online store's 3,000 products (${style})`,
    events: ["keydown", "keypress", "beforeinput", "input"],
    async open(page, { siteUrl }) {
      await page.goto(`${siteUrl}/kit/index.html?tienda=${style}&productos=3000`);
      // Added after loading, since navigation would drop it. Without animations, the time is that
      // of the search's own drawing.
      await page.addStyleTag({ content: "* { animation: none !important }" });
    },
    async prepare(page) {
      // The selector must match a single field, or Playwright refuses to focus it. That is why the
      // two styles pass different ones.
      await page.locator(field).focus();
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("m"),
    undo: (page) => page.keyboard.press("Backspace"),
  };
}
