/*
 * Draws the bar and the hero at the top of a catalog page and reads the text and buttons that
 * result. The stores pass through toStorefrontCatalog, so a test names just the fields that matter
 * to it. The bar is checked for when an empty cart can be opened, the hero for what it shows,
 * shortens or leaves out.
 */
import { expect, test, vi } from "vitest";
import { find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { toStorefrontCatalog } from "../snapshot/storefrontCatalog";
import { PublicCatalogHeader } from "./CatalogHeader";
import { PublicCatalogHero } from "./CatalogHero";

const show = prepareTestPage();

const createCatalog = (store: object) => toStorefrontCatalog({ store: { name: "Luz del Sur", ...store } as never });
/**
 * Has markup but no words, so the hero must treat it as no description.
 */
const noAbout = createCatalog({ descriptionHtml: "<p><br></p>" });
const link = { network: "Instagram", url: "https://example.com/luz" };

// Texts run together without spaces: Pedido0 is the cart's label followed by the count of an empty
// cart.
test.each([
  { variant: "classic", says: "Pedido0" },
  { variant: "list", says: "LUZ0" },
  // The editorial bar shows the number only when there is something in the cart.
  { variant: "editorial", says: "Compra fácil y segura directamente con LUZLUZ" },
] as const)("an empty cart can't be opened in the $variant bar", ({ variant, says }) => {
  show(
    <PublicCatalogHeader
      variant={variant}
      title=""
      catalog={createCatalog({ name: "LUZ" })}
      cartLabel="Pedido"
      onOpenCart={vi.fn()}
    />,
  );
  expect(find("header").textContent).toBe(says);
  expect(find<HTMLButtonElement>("button").disabled).toBe(true);
});

test.each(["classic", "list", "editorial"] as const)(
  "a guest at a table opens an empty order in the %s bar, and asks for the bill there",
  (variant) => {
    const onOpenCart = vi.fn();
    show(
      <PublicCatalogHeader
        variant={variant}
        catalog={createCatalog({})}
        cartLabel="Pedido"
        opensEmptyCart
        onOpenCart={onOpenCart}
      />,
    );
    find<HTMLButtonElement>("button").click();
    expect(onOpenCart).toHaveBeenCalledOnce();
  },
);

test("a store shows what it has to tell, and no more", () => {
  const hero = { contactUrl: "https://wa.me/57300", onOpenAbout: vi.fn() };
  // Here the contact address alone shows nothing. The WhatsApp button appears in the next step,
  // once there is a social link too.
  show(<PublicCatalogHero {...hero} variant="list" catalog={noAbout} />);
  expect(document.body.textContent).toBe("");
  show(<PublicCatalogHero {...hero} variant="list" catalog={noAbout} socialLinks={[link]} />);
  expect(find("[data-public-catalog-list-actions]").textContent).toBe("WhatsApp");
  expect(find("a[title=Instagram]").getAttribute("rel")).toBe("noopener noreferrer");

  // The name has 120 characters, of which the heading keeps 90. Hola is real text, so the button
  // that leads to the store's description is there.
  show(<PublicCatalogHero {...hero} catalog={createCatalog({ name: "x".repeat(120), descriptionHtml: "Hola" })} />);
  expect(find("h1").textContent).toHaveLength(90);
  expect(find("[data-catalog-hero-bar]").textContent).toContain("Quorvi");
  findButton("¿Quiénes somos? ¡Descúbrelo aquí!");
});
