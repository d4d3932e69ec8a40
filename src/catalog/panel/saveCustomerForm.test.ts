/*
 * Checks that saving the buyers' form and publishing it have separate outcomes. A failed save
 * gives false and one error notice, while a failed or skipped publication still gives true and
 * only changes the notice that follows. A fake shell stands in for the panel, and each test
 * replaces just the calls that it wants to behave differently.
 */
import { expect, test, vi } from "vitest";
import { serializePublicCustomerFormConfig } from "../../customers/customerFormConfig";
import type { CatalogShell } from "./catalogShell";
import { saveCustomerForm } from "./saveCustomerForm";

const form = serializePublicCustomerFormConfig({ productSelectorEnabled: true });
const before = serializePublicCustomerFormConfig(undefined);

/**
 * The parts are spread last, so a test's own function replaces the default of the same name.
 * Without parts, saving and publishing both succeed.
 */
const createShell = (parts: Partial<CatalogShell> = {}) => ({
  getStore: () => ({ id: "s1" }),
  canReachCloud: () => true,
  saveStoreSettings: vi.fn(async () => {}),
  publishStoreCatalog: async () => {},
  republishStoreCatalog: async () => ({ published: true }),
  republishCatalogPause: async () => ({ published: true }),
  showNotification: vi.fn(),
  setConfirmDialog: () => {},
  ...parts,
});

test("a form that the device can't keep stays open, and the person learns why", async () => {
  // The notice shows the code of the error in brackets, not its message, so the code is what this
  // test relies on.
  const full = Object.assign(new Error("The device is full."), { code: "storage-full" });
  const shell = createShell({ saveStoreSettings: () => Promise.reject(full) });
  expect(await saveCustomerForm(form, before, shell)).toBe(false);
  expect(shell.showNotification).toHaveBeenCalledExactlyOnceWith(
    "No se pudo actualizar el formulario publico (storage-full)",
    "error",
  );
});

test.each([
  { name: "published", parts: {}, says: "Formulario publico actualizado y publicado." },
  {
    name: "refused",
    parts: { republishStoreCatalog: () => Promise.reject(new Error("No se pudo publicar.")) },
    says: "Formulario publico actualizado. El catalogo quedo pendiente de actualizacion manual.",
  },
  {
    name: "without a network",
    parts: { canReachCloud: () => false },
    says: "Formulario publico actualizado. El catalogo quedo pendiente de actualizacion manual.",
  },
])("a form is saved whatever becomes of its publication: $name", async ({ parts, says }) => {
  const shell = createShell(parts);
  expect(await saveCustomerForm(form, before, shell)).toBe(true);
  // The time of saving isn't known beforehand, so only its start is compared: an ISO date of this
  // century begins with 20.
  const saved = { publicCustomerFormConfig: { ...form, updatedAt: expect.stringMatching(/^20/) } };
  const place = { storeId: "s1", before: { publicCustomerFormConfig: before } };
  expect(shell.saveStoreSettings).toHaveBeenCalledWith(saved, place);
  // saveCustomerForm resolves before the publication ends, so the notice may come later and has to
  // be waited for.
  await vi.waitFor(() => expect(shell.showNotification).toHaveBeenCalledWith(says));
});
