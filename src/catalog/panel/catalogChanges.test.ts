/*
 * Checks what people are told, and what is published, when the catalog is paused or its view is
 * saved. `openShell` builds a fake shell whose notifications end up in `told`. The `republish`
 * mock is shared by all the tests and reset by `openShell`, so a test has to open its shell before
 * it chooses another answer.
 */
import { expect, test, vi } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { setCatalogPaused } from "./catalogPause";
import type { CatalogShell } from "./catalogShell";

vi.stubEnv("VITE_LOCAL_BACKEND_URL", "http://127.0.0.1:1");
/**
 * This is the same module instance that `catalogPause` uses, so what is noted here is seen by its
 * `isPublicationUnfinished`.
 */
const { noteUnfinishedPublication } = await import("../publish/signatureMemory");
/**
 * Static imports are evaluated before any statement of this module, so a dynamic one is needed to
 * load this after `stubEnv`.
 */
const { readCatalogView, saveCatalogView } = await import("./catalogView");

const republish = vi.fn<CatalogShell["republishStoreCatalog"]>();
const republishCatalogPause = vi.fn<CatalogShell["republishCatalogPause"]>(async () => ({ published: true }));

function openShell(store: Partial<StoreRecord> = {}, changes: Partial<CatalogShell> = {}) {
  const told: string[] = [];
  republish.mockReset().mockResolvedValue({ published: true });
  const shell: CatalogShell = {
    // `catalogPaused` is missing, so pausing is a real change and doesn't end at the early return.
    getStore: () => ({ id: "s1", catalogEnabled: true, ...store }),
    canReachCloud: () => true,
    saveStoreSettings: vi.fn(async () => {}),
    publishStoreCatalog: vi.fn(),
    republishStoreCatalog: republish,
    republishCatalogPause,
    showNotification: (message) => told.push(message),
    setConfirmDialog: vi.fn(),
    ...changes,
  };
  return { shell, told };
}

// The first two cases stop before anything is published. Answers with a `reason` lack `published`,
// which counts as a refusal.
test.each<{ what: string; shell?: Partial<CatalogShell>; store?: object; answer?: object; says: string }>([
  {
    what: "offline",
    shell: { canReachCloud: () => false },
    says: "Cambiar el estado del catálogo requiere conexión.",
  },
  {
    what: "without a catalog",
    store: { catalogEnabled: false },
    says: "No se pudo confirmar el catálogo de esta tienda.",
  },
  {
    what: "before the products are known",
    answer: { reason: "inventory_loading" },
    says: "Espera a que cargue el inventario para cambiar el estado del catálogo.",
  },
  {
    what: "while it is blocked",
    answer: { reason: "catalog_blocked" },
    says: "No se pudo publicar el nuevo estado del catálogo.",
  },
  { what: "as it should", says: "Catálogo pausado." },
])("pausing the catalog $what says so", async ({ shell: changes, store, answer, says }) => {
  const { shell, told } = openShell(store, changes);
  if (answer) republish.mockResolvedValue(answer);
  await setCatalogPaused(true, shell);
  expect(told).toEqual([says]);
});

test("a pause that didn't come through gives buyers back what they had", async () => {
  const { shell, told } = openShell();
  // The `code` marks an error that is meant for developers, so the general message is expected
  // instead of this English text.
  const refusal = Object.assign(new Error("Missing or insufficient permissions."), { code: "denied" });
  republish.mockRejectedValue(refusal);
  await setCatalogPaused(true, shell);
  expect(told).toEqual(["No se pudo cambiar el estado del catálogo."]);
  expect(republishCatalogPause).not.toHaveBeenCalled();

  // `republish` still rejects, so only this note makes the difference: now the repair runs, with
  // the store's id.
  noteUnfinishedPublication("s1");
  await setCatalogPaused(true, shell);
  expect(republishCatalogPause.mock.calls).toEqual([["s1"]]);
});

test("a view that can't be published yet is saved all the same, and one that can't be saved isn't published", async () => {
  const before = readCatalogView({ id: "s1", catalogCategories: ["Pan"] });
  const view = { ...before, catalogShowCategoriesFirst: true };
  const offline = openShell({}, { canReachCloud: () => false });
  expect(await saveCatalogView(view, before, offline.shell)).toBe(true);
  expect(offline.shell.saveStoreSettings).toHaveBeenCalledWith(view, { storeId: "s1", before });
  const pending = "Vista de catalogo guardada. El catalogo quedo pendiente de actualizacion manual.";
  // `saveCatalogView` doesn't wait for the publication, so this message can arrive after it has
  // resolved.
  await expect.poll(() => offline.told).toEqual([pending]);

  const saveStoreSettings = vi.fn().mockRejectedValue(Object.assign(new Error(), { code: "disk-full" }));
  const full = openShell({}, { saveStoreSettings });
  expect(await saveCatalogView(view, before, full.shell)).toBe(false);
  expect(full.told).toEqual(["No se pudo guardar la vista de catalogo (disk-full)"]);
  // Counts from the second `openShell`, which reset the mock.
  expect(republish).not.toHaveBeenCalled();
});
