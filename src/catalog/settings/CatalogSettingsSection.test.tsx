/*
 * Opens the whole catalog settings section with different store records and reads the page as the
 * owner would see it. The tests cover the rules that span several blocks: which ones appear for
 * shops, restaurants and closed catalogs, and which links are shown before and after a
 * publication. Most checks look at text and headings, so changing a Spanish label can break them.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { prepareSettingsPage } from "../../admin/settings/testing/settingsPage";
import { click, find } from "../../ui/controls/testing/testPage";
import CatalogSettingsSection from "./CatalogSettingsSection";

// Replaces just the loading of photos and keeps the module's other exports, which the section may
// still need.
vi.mock("../../core/backend/storeMedia", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  // An empty path is returned as it is, so a photo that wasn't sent gets no image address.
  loadVerificationMediaObjectUrl: async (path: string) => path && `blob:${path}`,
}));

const page = prepareSettingsPage(CatalogSettingsSection);
/**
 * Takes the store's fields and, for a menu, the restaurant mode, which is off unless a test asks
 * for it.
 */
const open = (record: object, restaurantMode = false) => page.open(record, { restaurantMode });
const readPage = () => document.body.textContent;
/**
 * The tests need only that a publication date exists. Its value isn't compared with anything.
 */
const catalogPublishedAt = "2026-03-05T15:00:00.000Z";
const findSwitch = () => find<HTMLInputElement>("[role=switch]");

test.each([
  { store: { catalogContactMessage: " " }, message: "Hola, quiero más información" },
  { store: { catalogContactMessage: " " }, restaurantMode: true, message: "Hola, quiero hacer un pedido" },
  { store: { catalogContactMessage: "Buenas" }, message: "Buenas" },
])("a published catalog has words for its buyers: $message", ({ store, restaurantMode, message }) => {
  // The catalog starts closed, so the click turns it on. A message of one space counts as empty
  // and is replaced by the default for a shop or a restaurant, while "Buenas" is kept.
  open(store, restaurantMode);
  click(findSwitch());
  expect(page.form).toMatchObject({ catalogEnabled: true, catalogContactMessage: message });
});

test("the owner of a blocked catalog learns why, and can't publish it", () => {
  open({ catalogStatus: "blocked", catalogVerificationDecisionMessage: "Falta la cédula" });
  expect(findSwitch().disabled).toBe(true);
  expect(readPage()).toContain("Motivo: Falta la cédula");
});

test("a name that is taken gives no short address", () => {
  // The catalog is on in both halves, so the taken name and the publication date make the
  // difference.
  open({ catalogEnabled: true, catalogSlugTaken: true });
  expect(readPage()).toContain("Otro negocio ya usa esta dirección");
  open({ catalogEnabled: true, catalogPublishedAt });
  expect(readPage()).toContain("https://tienda-sol.quorvi.localhost/");
});

test("before the first publication every link names the whole catalog, since the short name may be a stranger's", () => {
  const links = { catalogEnabled: true, catalogWholesaleEnabled: true, catalogPolicies: { enabled: true } };
  // Reads addresses from the visible text, so links that stand only in an href aren't counted.
  // Without any match the list is empty rather than null.
  const readLinks = () => readPage()?.match(/https:\/\/[^ /]*quorvi\.localhost\/[\w/-]*/g) ?? [];
  open(links);
  // The count guards the loop below, which would pass without checking anything if no link were
  // found.
  expect(readLinks()).toHaveLength(4);
  for (const link of readLinks()) expect(link).toContain("/catalogo/tienda-sol-");
  open({ ...links, catalogPublishedAt });
  // The fifth link is the short address, which AddressBlock shows only once the store has a
  // publication date.
  expect(readLinks()).toHaveLength(5);
  for (const link of readLinks()) expect(link).not.toContain("/catalogo/tienda-sol-");
});

test("a restaurant is asked for less, and nobody for the details of a catalog that is closed", () => {
  // Blocks are recognized by their h3 titles, so a block without one can't be checked this way.
  const listTitles = () => [...document.querySelectorAll("h3")].map(({ textContent }) => textContent);
  const ofShops = ["Catalogo mayorista", "Tienda Web Premium"];
  const ofOpenShops = ["Confianza y medios de pago", "Políticas públicas", "Portada del catalogo"];
  open({});
  expect(listTitles()).toEqual(expect.arrayContaining(["Contactos por WhatsApp", ...ofShops]));
  expect(find<HTMLFieldSetElement>("fieldset").disabled).toBe(true);
  // Each title is checked by itself, because a negated arrayContaining would already pass if just
  // one of them were missing.
  for (const title of ofOpenShops) expect(listTitles()).not.toContain(title);
  open({ catalogEnabled: true });
  expect(listTitles()).toEqual(expect.arrayContaining([...ofShops, ...ofOpenShops]));
  open({ catalogEnabled: true }, true);
  expect(listTitles()).toContain("Contactos por WhatsApp");
  for (const title of [...ofShops, ...ofOpenShops]) expect(listTitles()).not.toContain(title);
});

test("the owner of a blocked catalog sees which photos were sent, and that one is missing", async () => {
  const sent = (place: string) => ({ path: `storeMedia/s1/verification/${place}` });
  // Two photos have a path, so exactly two images are expected, and any further photo field stays
  // without one.
  const catalogVerificationAssets = { front: sent("front"), back: sent("back") };
  open({ catalogAccessBlocked: true, catalogVerificationStatus: "identity_required", catalogVerificationAssets });
  // Waits for the photos to load.
  await act(async () => {});
  expect(document.querySelectorAll("label img")).toHaveLength(2);
  expect(readPage()).toContain("Estado: Identificacion requerida");
});
