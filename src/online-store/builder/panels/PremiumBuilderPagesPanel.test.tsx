// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import { getPremiumBuilderPage } from "../../../store-design/documentPages";
import { updatePremiumBuilderNavigation } from "../../../store-design/editing/navigation";
import { setPremiumBuilderActivePage, updatePremiumBuilderPage } from "../../../store-design/editing/pages";
import { buildPremiumStorePublicRoutes } from "../../../store-design/publicRoutes";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { PremiumBuilderPagesPanel } from "./PremiumBuilderPagesPanel";

const show = prepareTestPage();
const nothing = () => {};

/**
 * Renders the whole panel with callbacks that do nothing. The handlers are spread last, so a test
 * replaces just those it watches. The active page and the routes are derived from the given
 * builder, which keeps the props in step; a test picks the page by changing the document.
 */
function showPages(builder: PremiumBuilder, handlers: Partial<Parameters<typeof PremiumBuilderPagesPanel>[0]> = {}) {
  show(
    <PremiumBuilderPagesPanel
      builder={builder}
      storeName="Luz del Sur"
      catalog={{ items: [], categories: [] }}
      activePage={getPremiumBuilderPage(builder)}
      publicRouteManifest={buildPremiumStorePublicRoutes(builder, "luz-del-sur")}
      onPageSelect={nothing}
      onPagePatch={nothing}
      onPageDuplicate={nothing}
      onPageRemove={nothing}
      onAddProductsSection={nothing}
      onOpenPreviewPage={nothing}
      onApplyPagePreset={nothing}
      onNavigationPatch={nothing}
      {...handlers}
    />,
  );
}

/**
 * Shared by the tests, which work on the documents that the update functions return. Those
 * functions must leave this one as it is, or one test would affect the next.
 */
const builder = normalizePremiumBuilder({});

test("a new word of the menu gets a name that no other has, and the last word can't be taken away", () => {
  const onNavigationPatch = vi.fn();
  // Five links of which the last is already "nav-6". A name made from the count alone, 5 + 1,
  // would clash with it, so the new link is expected to be "nav-7".
  const links = ["inicio", "productos", "nosotros", "contacto", "nav-6"].map((id) => ({ id, label: id }));
  showPages(updatePremiumBuilderNavigation(builder, { headerLinks: links }), { onNavigationPatch });
  click(findButton("Link"));
  const [{ headerLinks }] = onNavigationPatch.mock.lastCall ?? [];
  expect(headerLinks.at(-1)).toMatchObject({ id: "nav-7", label: "Nuevo enlace", targetPageId: "home" });

  // One link is left, and its label "inicio" is part of the name by which the remove button is
  // found.
  showPages(updatePremiumBuilderNavigation(builder, { headerLinks: links.slice(0, 1) }));
  expect(findButton("Quitar inicio del menú").disabled).toBe(true);
});

test("the second of two pages with one address tells its owner, as does a word of the menu that leads nowhere", () => {
  // Gives the contact page a slug that is already taken. It has to be the active page too, because
  // the inspector warns just about the page it shows.
  const withTwins = updatePremiumBuilderPage(builder, "contact-page", { slug: "nosotros" });
  showPages(setPremiumBuilderActivePage(withTwins, "contact-page"));
  expect(document.body.textContent).toContain("Otra página ya usa esta dirección");
  expect(find('[data-premium-builder-public-route="contact-page"]').textContent).toContain("Pendiente");
  // A shared address must not set off the warning for menu links; hiding the page that a link
  // leads to, as done next, must.
  expect(document.body.textContent).not.toContain("Este enlace no sale en la tienda");

  showPages(updatePremiumBuilderPage(builder, "about", { visible: false }));
  expect(document.body.textContent).toContain("Este enlace no sale en la tienda");
});

test("a word of the menu says where it leads, also into a section of another page", () => {
  // With "about" active, the link's target lies on a different page, so its text has to name that
  // page, "(Inicio)".
  showPages(setPremiumBuilderActivePage(builder, "about"));
  expect(find('[aria-label^="Destino de Productos"]').textContent).toContain("(Inicio)");
});

test("a template for the page shows what would change before it is applied", () => {
  const onApplyPagePreset = vi.fn();
  showPages(builder, { onApplyPagePreset });
  click(find('[data-premium-builder-open-page-preset-preview="home-conversion"]'));
  // The text of neighbouring figures runs together without spaces, so this one string checks two
  // numbers along with the order of the labels.
  expect(find("[data-premium-builder-page-preset-impact]").textContent).toContain("9Final2Nuevos");
  // Has to be checked before the apply button is pressed, to prove that opening the preview
  // changes nothing.
  expect(onApplyPagePreset).not.toHaveBeenCalled();
  click(findButton("Aplicar plantilla"));
  expect(onApplyPagePreset).toHaveBeenCalledWith("home", "home-conversion");
  // The mock leaves the document unchanged, so the preview can disappear only because
  // PageTemplates clears its own state after applying.
  expect(document.querySelector("[data-premium-builder-page-preset-preview]")).toBeNull();
});
