import { expect, test, vi } from "vitest";
import type { CatalogNavigation } from "../../catalog/storefront/catalogNavigation";
import { click, find, prepareTestPage } from "../../ui/controls/testing/testPage";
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
