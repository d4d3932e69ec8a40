/*
 * Renders the footer in each storefront style and checks its links, first with every address
 * filled in and then with the optional ones empty. Between the two it presses the warranty link,
 * to prove that the policies open inside the store. Links are looked up by the name a visitor
 * would get, so the checks don't depend on a style's markup.
 */
import { expect, test, vi } from "vitest";
import { normalizePremiumPalette, premiumStorefrontStyles } from "../../../store-design/builderTheme";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { StorefrontFooterProps } from "../storefrontProps";
import { PremiumStorefrontFooter } from "./PremiumStorefrontFooter";

const show = prepareTestPage();

const onOpenPolicies = vi.fn();
/**
 * The description is empty, so the footers show their own fallback text. The cast allows props to
 * be left out here; storefrontStyle is added by the test.
 */
const footer = {
  brand: { name: "Lana y Barro", description: "" },
  restaurantMode: false,
  palette: normalizePremiumPalette({}),
  contactUrl: "https://wa.me/573001234567",
  navigationLinks: [{ id: "a", label: "Nosotros", href: "/tienda/lana/nosotros" }],
  abuseReportUrl: "mailto:abuso@quorvi.example",
  policiesUrl: "/tienda/lana?politicas=1",
  onOpenPolicies,
  termsHref: "/tienda/lana/politicas#premium-policies",
  socialLinks: [{ network: "Instagram", url: "https://instagram.com/lana" }],
} as unknown as StorefrontFooterProps;

/**
 * An aria-label wins over the text, as it does for screen readers, so a link without visible words
 * is found too.
 */
const findLinks = (name: string) =>
  [...document.querySelectorAll("a")].filter((link) => (link.getAttribute("aria-label") ?? link.textContent) === name);

test.each(premiumStorefrontStyles)("in %s the footer has all that its owner shows, and no more", (storefrontStyle) => {
  show(<PremiumStorefrontFooter {...footer} storefrontStyle={storefrontStyle} />);
  expect(findLinks("Nosotros")).toHaveLength(1);
  expect(findLinks("Reportar abuso")).toHaveLength(1);
  expect(findLinks("Instagram")).toHaveLength(1);
  // Only the fashion footer links to the terms; the others leave termsHref unused.
  expect(findLinks("Cambios y entregas")).toHaveLength(storefrontStyle === "fashion-commerce" ? 1 : 0);

  // Takes the first match, since the commerce footer has this link in two columns.
  const [warranty] = findLinks("Garantía y devoluciones");
  const press = (options = {}) => {
    // Without cancelable, preventDefault would have no effect and defaultPrevented would stay
    // false.
    const click = new MouseEvent("click", { bubbles: true, cancelable: true, ...options });
    warranty?.dispatchEvent(click);
    return click.defaultPrevented;
  };
  // The mock is shared by all styles, so without this the second style would count 2 calls instead
  // of 1.
  onOpenPolicies.mockClear();
  expect([press(), onOpenPolicies.mock.calls.length]).toEqual([true, 1]);

  const hidden = { abuseReportUrl: "", policiesUrl: "", socialLinks: [], contactUrl: "", termsHref: "" };
  // The later spread overrides the filled addresses with empty ones.
  show(<PremiumStorefrontFooter {...footer} {...hidden} storefrontStyle={storefrontStyle} restaurantMode />);
  // Evens out the accent, which not every footer writes in the platform link.
  const names = [...document.querySelectorAll("a")].map(({ textContent }) => textContent?.replace("í", "i"));
  // Comparing the whole list also fixes the order, and fails if a link with an empty address is
  // still drawn.
  expect(names).toEqual(["Nosotros", "Tecnologia de Quorvi"]);
});
