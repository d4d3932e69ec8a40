/*
 * Tests the catalog's settings section through the page it renders: the display style, the
 * advertising ids, the social networks and the product feeds. Each test opens the section with a
 * store record, and then reads the document or the form behind it. Where the saved result matters,
 * the form goes through `writeStoreSettings`, because ids and addresses stay as typed until then.
 * The Google Merchant flag is one object shared by the tests, and the last ones set it for each
 * case.
 */
import { expect, test, vi } from "vitest";
import { writeStoreSettings } from "../../admin/settings/storeSettingsForm";
import { prepareSettingsPage } from "../../admin/settings/testing/settingsPage";
import { click, find, findButton, insert, type TextField } from "../../ui/controls/testing/testPage";
import CatalogSettingsSection from "./CatalogSettingsSection";

/**
 * Vitest moves `vi.mock` above the imports, so the object for its factory has to be created by
 * `vi.hoisted` to exist by then. Tests change the flag by assigning to this object.
 */
const flags = vi.hoisted(() => ({ isGoogleMerchantFeedEnabled: true }));
vi.mock("../../core/settings/featureFlags", () => flags);

const page = prepareSettingsPage(CatalogSettingsSection);
/**
 * The catalog is on unless a record says otherwise, since the record is spread last.
 */
const open = (record: object, props = {}) => page.open({ catalogEnabled: true, ...record }, props);
const readPage = () => document.body.textContent;
/**
 * Queries the document at each call, so a result from before a click isn't reused after it.
 */
const listStyles = () => [...document.querySelectorAll<HTMLInputElement>("[name=catalog-display-style]")];

test("a restaurant's menu isn't shown as a list, and none of its other sections is about advertising", () => {
  open({ catalogDisplayStyle: "list" }, { restaurantMode: true });
  // Two styles are offered here, and neither stands for the stored "list", so none is checked.
  expect(listStyles().map(({ checked }) => checked)).toEqual([false, false]);
  expect(readPage()).toContain("Redes sociales");
  expect(readPage()).not.toMatch(/Meta|Google|Publicidad|Slogan/);
});

test("another style hides the slogan and keeps it", () => {
  open({ catalogDisplayStyle: "list", catalogSlogan: "Siempre fresco" });
  expect(find<HTMLInputElement>("#catalog-slogan").value).toBe("Siempre fresco");
  // The second radio button selects "editorial", as the form shows below.
  click(listStyles()[1] as HTMLElement);
  expect(document.querySelector("#catalog-slogan")).toBeNull();
  expect(page.form).toMatchObject({ catalogDisplayStyle: "editorial", catalogSlogan: "Siempre fresco" });
});

test("of pasted advertising code its identifiers count and are saved", () => {
  open({});
  const section = "#catalog-marketing-integrations";
  click(find(`${section} button`));
  expect(find(section).textContent).toContain("Opcional");
  const type = (id: string, text: string) => insert(find<TextField>(`#catalog-${id}`), text);
  type("google-ads-conversion-label", "AbCdEf");
  type("meta-pixel-id", "1234");
  // A label without its tag id and a pixel id as short as "1234" don't count as a configured
  // integration.
  expect(find(section).textContent).toContain("Opcional");
  type("google-ads-tag-id", "aw-12345");
  expect(find(section).textContent).toContain("1 configurada");
  // The repeated text puts 1,200 characters before the id, so a field that cut off long input
  // would lose it.
  type("tiktok-pixel-id", `<script>${"ttq.methods;".repeat(100)}ttq.load('C123ABC456DEF789')</script>`);
  expect(find(section).textContent).toContain("2 configuradas");
  // Saving writes the tag id in capitals, empties the pixel id that wasn't accepted, and keeps
  // only the id of the pasted script.
  expect(writeStoreSettings(page.form, { id: "S1" }).catalogMarketingIntegrations).toEqual({
    googleAdsTagId: "AW-12345",
    googleAdsConversionLabel: "AbCdEf",
    metaPixelId: "",
    tiktokPixelId: "C123ABC456DEF789",
  });
});

test("a network is known however it was written, and is saved with a whole address or not at all", () => {
  open({
    catalogSocialLinks: [{ network: "instagram", url: " sol.example/a " }, { network: "Mastodon", url: "@sol" }, {}],
  });
  // The known network gets its usual spelling, the unknown one keeps its name, and the empty
  // record asks for a choice.
  const names = [...document.querySelectorAll("[data-catalog-social-network-menu]")].map((menu) => menu.textContent);
  expect(names).toEqual(["Instagram", "Mastodon", "Seleccionar"]);
  click(findButton("Red social 1: Instagram"));
  expect(find("[role=menuitemradio][aria-checked=true]").textContent).toBe("Instagram");
  expect(readPage()).toContain("No es un link.");
  // Removing the second network moves the empty third one into its place, which is why the next
  // address is typed into "red 2".
  click(findButton("Quitar la red 2"));
  expect(readPage()).not.toContain("No es un link.");
  insert(find<TextField>("[aria-label='Link de la red 2']"), "https://x.example/sol");
  expect(writeStoreSettings(page.form, { id: "S1" }).catalogSocialLinks).toEqual([
    { network: "instagram", url: "https://sol.example/a" },
    { network: "Red", url: "https://x.example/sol" },
  ]);
});

// An unknown name such as "otro" opens no section, yet the page still scrolls to the first feed.
test.each([
  { asked: "meta", isEnabled: true, opens: "Meta / WhatsApp Business", shows: "catalog-feed-meta" },
  { asked: "google-merchant", isEnabled: true, opens: "Google Merchant Center", shows: "catalog-feed-google-merchant" },
  {
    asked: "google-merchant",
    isEnabled: false,
    opens: "Google Merchant Center",
    shows: "catalog-feed-google-merchant",
  },
  { asked: "otro", isEnabled: true, opens: undefined, shows: "catalog-feed-meta" },
])("who comes for $asked finds it open, also where it isn't enabled ($isEnabled)", async (asked) => {
  // Set in each case, because the object keeps the value of the case before.
  flags.isGoogleMerchantFeedEnabled = asked.isEnabled;
  const shown: string[] = [];
  // Records the ids of the elements that are scrolled to. Only the last one is compared, so
  // earlier scrolling doesn't matter.
  Element.prototype.scrollIntoView = function (this: Element) {
    shown.push(this.id);
  };
  open({}, { askedPart: asked.asked });
  // The products are counted in the background, which `act` doesn't wait for.
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", false);
  await expect.poll(readPage).not.toContain("Contando");
  await expect.poll(() => shown.at(-1)).toBe(asked.shows);
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const openSections = [...document.querySelectorAll("section:has([aria-expanded=true])")];
  expect(openSections.map((section) => section.getAttribute("aria-label"))).toEqual(asked.opens ? [asked.opens] : []);
  // A feed that isn't enabled is still opened for whoever asked for it, but with a notice and a
  // disabled button.
  expect(readPage()?.includes("Google Merchant no habilitado")).toBe(!asked.isEnabled);
  expect(find<HTMLButtonElement>("#catalog-feed-google-merchant button").disabled).toBe(!asked.isEnabled);
});
