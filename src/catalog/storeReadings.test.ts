// @vitest-environment jsdom
import { expect, test } from "vitest";
import { normalizeCatalogWholesaleSettings } from "../goods/model/wholesaleSettings";
import { normalizeCatalogMarketingIntegrations } from "./analytics/marketingTags";
import { normalizeCatalogPolicies } from "./catalogPolicies";
import {
  getPrimaryWhatsAppUrl,
  getStoreCatalogContacts,
  getStoreSocialLinks,
  isPublicOrderingAllowed,
  serializeCatalogContacts,
} from "./storeContacts";

test("of the contacts only the first eight are read, and each number once", () => {
  // Nine entries, of which the last is never read. The first has no usable number, and the third
  // repeats the second's in another spelling. That leaves the second, the fourth and four of the
  // five generated ones: six contacts.
  const contacts = [
    { name: "Sin número", phone: "123" },
    { id: "ana", label: "Ana", whatsapp: "https://wa.me/573001112233", contactMessage: "Hola\nAna" },
    { name: "Ana otra vez", phone: "300 111 2233" },
    { number: "6014445566" },
    ...Array.from({ length: 5 }, (_, place) => ({ phone: `300000000${place}` })),
  ];
  // The fallback number must not appear in the result, because usable contacts exist.
  const read = serializeCatalogContacts(contacts, "3009998877");
  expect(read).toHaveLength(6);
  // Of the two entries with the same number the first wins, with its label as the name. "Contacto
  // 4" counts the place in the given list, including the entries that were dropped. The line break
  // in the message becomes a space.
  expect(read.slice(0, 2)).toEqual([
    { id: "ana", name: "Ana", phone: "573001112233", message: "Hola Ana" },
    { id: "contact-6014445566", name: "Contacto 4", phone: "6014445566" },
  ]);
  // With no usable contact left, the fallback becomes the only one, under a general name and with
  // the country code 57 added.
  expect(serializeCatalogContacts([{ phone: "123" }], "3009998877")).toEqual([
    {
      id: "contact-573009998877",
      name: "Contacto principal",
      phone: "573009998877",
    },
  ]);
  // Without contacts and without a fallback the list is empty, and no contact with an empty number
  // is made up.
  expect(serializeCatalogContacts(undefined, "")).toEqual([]);
});

test("buyers reach the store's own chats alone", () => {
  // Has both a contact and a number of its own. Only the contact is expected, since the store's
  // number merely stands in when there is none.
  const store = { contacts: [{ name: "Ana", phone: "3001112233" }], whatsapp: "3009998877" };
  expect(getStoreCatalogContacts(store)).toMatchObject([{ name: "Ana", url: "https://wa.me/573001112233" }]);
  // A short link contains no phone number, so no contact comes from it and the link itself is
  // used. Its prepared text is cut off first.
  expect(getPrimaryWhatsAppUrl({ whatsapp: "https://wa.me/message/K3X?text=Hola" })).toBe("https://wa.me/message/K3X");
  expect(getPrimaryWhatsAppUrl({ whatsapp: "javascript:alert(1)" })).toBe("");
  // The first link has a network but no valid address, and is dropped. The second is kept without
  // a network, which is read as an empty text.
  const socialLinks = [{ network: "Instagram", url: "javascript:alert(1)" }, { url: "https://red.test/luz" }];
  expect(getStoreSocialLinks({ socialLinks })).toEqual([{ network: "", url: "https://red.test/luz" }]);
});

// The first place with an answer decides, and later ones are ignored. In the second case the
// settings say true and outweigh the store's own false; in the third, publicOrdering is asked
// before publicOrderingEnabled. A store that says nothing accepts orders.
test.each([
  { store: {}, isAllowed: true },
  { store: { settings: { allowPublicOrders: true }, allowPublicOrders: false }, isAllowed: true },
  { store: { publicOrdering: { allowPublicOrders: false }, publicOrderingEnabled: true }, isAllowed: false },
  { store: { publicOrderingEnabled: false }, isAllowed: false },
])("buyers' orders with $store", ({ store, isAllowed }) => {
  expect(isPublicOrderingAllowed(store)).toBe(isAllowed);
});

test("policies are read wherever they stand, and do no harm", () => {
  // Each field is unusual in its own way: a title of white space, markup with scripts, a short
  // font name, a size in capitals, a colour as rgb and a colour by name.
  const catalogPolicies = {
    enabled: true,
    title: "\n",
    html: "<p onclick='steal()'>30 días</p><script>steal()</script>",
    fontFamily: "poppins",
    fontSize: "16PX",
    textColor: "rgb(255, 0, 0)",
    backgroundColor: "red",
  };
  // The blank title and the named colour fall back to defaults, while the other values are brought
  // into one form: "16PX" becomes "16px", and rgb(255, 0, 0) becomes "#ff0000".
  const policies = {
    enabled: true,
    title: "Políticas de garantía y devolución",
    contentHtml: "<p>30 días</p>",
    fontFamily: "Poppins, Inter, system-ui, sans-serif",
    fontSize: "16px",
    textColor: "#ff0000",
    backgroundColor: "#ffffff",
  };
  expect(normalizeCatalogPolicies({ settings: { catalogPolicies } })).toEqual(policies);
  // Reading the result again must change nothing, so policies that were already normalized can
  // safely pass through a second time.
  expect(normalizeCatalogPolicies(policies)).toEqual(policies);
  expect(normalizeCatalogPolicies({})).toMatchObject({ enabled: false, contentHtml: "", textColor: "#111827" });
  // A font or size that isn't offered becomes an empty text, and isn't replaced by the nearest
  // one.
  expect(normalizeCatalogPolicies({ enabled: true, fontFamily: "Comic Sans", fontSize: "15px" })).toMatchObject({
    fontFamily: "",
    fontSize: "",
  });
});

/**
 * The tag's ID appears twice, in small letters in the address and in capitals in send_to. The
 * label only follows the slash in send_to.
 */
const GOOGLE_CODE = `<script async src="https://www.googletagmanager.com/gtag/js?id=aw-123456789"></script>
<script>gtag('event', 'conversion', {'send_to': 'AW-123456789/AbC-D_', 'value': 1.0});</script>`;
/**
 * Contains a second number in the image's address, which must not be taken for the ID. The spaces
 * and double quotes in the call to init must not prevent a match.
 */
const META_CODE = `<script>!function(f,b,e,v){n.version='2.0'}(window);
fbq( "init", "987654321012345");fbq('track', 'PageView');</script><img src="https://x.co/tr?id=11111111"/>`;
/**
 * Assigns ttq.load before calling it, so the assignment must not be mistaken for the call that
 * contains the ID.
 */
const TIKTOK_CODE = `<script>ttq.load=function(e,n){};ttq.load('C4A1B2C3D4E5F6G7H8I9');ttq.page();</script>`;

test("from the networks' pasted code only what identifies the shop is kept", () => {
  const tags = {
    googleAdsTagId: "AW-123456789",
    googleAdsConversionLabel: "AbC-D_",
    metaPixelId: "987654321012345",
    tiktokPixelId: "C4A1B2C3D4E5F6G7H8I9",
  };
  // The whole Google code is pasted into both of its fields, and each must pick out its own part.
  const catalogMarketingIntegrations = {
    googleAdsTagId: GOOGLE_CODE,
    googleAdsConversionLabel: GOOGLE_CODE,
    metaPixelId: META_CODE,
    tiktokPixelId: TIKTOK_CODE,
  };
  expect(normalizeCatalogMarketingIntegrations({ settings: { catalogMarketingIntegrations } })).toEqual(tags);
  // Plain values are accepted as well as pasted code, so the result can be read again without
  // loss.
  expect(normalizeCatalogMarketingIntegrations(tags)).toEqual(tags);
  // None of these has the expected form: another prefix, markup without a label, and two IDs that
  // are too short. Each must give an empty text, not a shortened or guessed value.
  const refused = {
    googleAdsTagId: "G-12345",
    googleAdsConversionLabel: "<b>x</b>",
    metaPixelId: "1234",
    tiktokPixelId: "C4A1B2C",
  };
  expect(Object.values(normalizeCatalogMarketingIntegrations(refused))).toEqual(["", "", "", ""]);
});

// Values outside the range move to its nearest end: 0 percent becomes 1 and 120 becomes 95. Only a
// missing discount gets the default of 10. A quantity of 3.6 is rounded to 4.
test.each([
  { settings: {}, percent: 10, units: 1 },
  { settings: { catalogWholesaleDiscountPercent: 0, catalogWholesaleMinimumQuantity: 3.6 }, percent: 1, units: 4 },
  {
    settings: { catalogWholesaleDiscountPercent: 120, catalogWholesaleMinimumQuantity: 20_000 },
    percent: 95,
    units: 9_999,
  },
])("wholesale terms of $settings", ({ settings, percent, units }) => {
  // Online payments are on in each case, as none of the settings mentions them.
  expect(normalizeCatalogWholesaleSettings({ settings })).toMatchObject({
    discountPercent: percent,
    minimumQuantity: units,
    onlinePaymentsEnabled: true,
  });
});
