import { beforeEach, expect, test, vi } from "vitest";
import { readStoreSettings } from "../../admin/settings/storeSettingsForm";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { click, find, prepareTestPage } from "../../ui/controls/testing/testPage";
import CatalogSettingsSection from "./CatalogSettingsSection";

const show = prepareTestPage();
const change = vi.fn();
beforeEach(() => change.mockClear());

function open(record: Partial<StoreRecord>, restaurantMode = false): void {
  const store = { id: "S1", name: "Tienda Sol", ...record };
  const values = readStoreSettings(store, { primaryColor: "", darkModeEnabled: false, textScale: 1 });
  const goods = { products: [], sales: [] };
  const props = { values, change, store, restaurantMode, goods } as unknown as Parameters<
    typeof CatalogSettingsSection
  >[0];
  show(<CatalogSettingsSection {...props} />);
}

const readPage = () => document.body.textContent;
const findSwitch = () => find<HTMLInputElement>("[role=switch]");

test.each([
  { store: { catalogContactMessage: " " }, message: "Hola, quiero más información" },
  { store: { catalogContactMessage: " " }, restaurantMode: true, message: "Hola, quiero hacer un pedido" },
  { store: { catalogContactMessage: "Buenas" }, message: undefined },
])("a published catalog has words for its buyers: $message", ({ store, restaurantMode, message }) => {
  open(store, restaurantMode);
  click(findSwitch());
  expect(change).toHaveBeenCalledWith({ catalogEnabled: true, ...(message && { catalogContactMessage: message }) });
});

test("the owner of a blocked catalog learns why, and can't publish it", () => {
  open({ catalogStatus: "blocked", catalogVerificationDecisionMessage: "Falta la cédula" });
  expect(findSwitch().disabled).toBe(true);
  expect(readPage()).toContain("Motivo: Falta la cédula");
});

test("a restaurant's menu has no cover, and a name that is taken no short address", () => {
  open({ catalogEnabled: true, catalogSlugTaken: true });
  expect(readPage()).toContain("Portada del catalogo");
  expect(readPage()).toContain("Otro negocio ya usa esta dirección");
  open({ catalogEnabled: true }, true);
  expect(readPage()).not.toContain("Portada del catalogo");
  expect(readPage()).toContain("https://tienda-sol.quorvi.localhost/");
});
