/*
 * Clicks a link inside a rendered page to check which address `useStoreLinks` hands to the
 * navigation, and opens addresses with an anchor to check which element `useSectionInSight`
 * scrolls to. `follow` is one mock that all cases share, so each looks at its last call only. Both
 * tests set the address with `history.replaceState` before they render, since the hooks work from
 * `location`.
 */
import { expect, test, vi } from "vitest";
import type { CatalogNavigation } from "../../catalog/storefront/catalogNavigation";
import { click, find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { useSectionInSight } from "./useSectionInSight";
import { useStoreLinks } from "./useStoreLinks";

const show = prepareTestPage();

const follow = vi.fn();

function Page({ productsHref }: { productsHref: string }) {
  const { followLink } = useStoreLinks({ follow } as unknown as CatalogNavigation, "/tienda/sol", productsHref);
  return (
    // biome-ignore lint/a11y: as the store's page does it
    <main onClick={followLink}>
      <a href="#premium-products">Ver productos</a>
    </main>
  );
}

// In the first case the anchor is resolved against `/tienda/sol/productos`, so the link leaves the
// open page. In the second, `#premium-products` resolves against the open address, so the path
// stays `/tienda/sol/nosotros`.
test.each([
  { productsHref: "/tienda/sol/productos", followed: "/tienda/sol/productos#premium-products" },
  { productsHref: "#premium-products", followed: "/tienda/sol/nosotros#premium-products" },
])("a cover's button leads to the products at $productsHref", ({ productsHref, followed }) => {
  Object.assign(window, { scrollTo: vi.fn() });
  history.replaceState(null, "", "/tienda/sol/nosotros");
  show(<Page productsHref={productsHref} />);
  click(find("a"));
  expect(follow).toHaveBeenLastCalledWith(followed);
});

function Sections() {
  useSectionInSight();
  const list = ["hero", "categories", "catalog", "contact"].map((id) => (
    <div
      key={id}
      id={`builder-section-${id}`}
      className="premium-section"
      style={{ display: id === "categories" || id === "contact" ? "none" : "block" }}
    >
      <section id={`premium-${id}`} />
    </div>
  ));
  return (
    <>
      <main>{list}</main>
      <footer id="builder-section-footer" />
    </>
  );
}

// A shown section is reached itself. A hidden one gives way to the next wrapper that is shown: the
// categories to the catalog. After the contacts nothing is left in `main`, so the footer takes
// their place.
test.each([
  { anchor: "premium-catalog", place: "premium-catalog" },
  { anchor: "builder-section-categories", place: "builder-section-catalog" },
  { anchor: "premium-contact", place: "builder-section-footer" },
])("where the categories and the contacts are hidden, a link to $anchor leads to $place", async ({ anchor, place }) => {
  history.replaceState(null, "", `/tienda/sol#${anchor}`);
  // The replacement has to be in place before `show`, or a scroll during rendering would be
  // missed. A promise settles once, so the first element scrolled to counts.
  const scrolledTo = new Promise<string>((resolve) => {
    Element.prototype.scrollIntoView = function (this: Element) {
      resolve(this.id);
    };
  });
  show(<Sections />);
  expect(await scrolledTo).toBe(place);
});
