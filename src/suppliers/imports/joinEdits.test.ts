/*
 * Checks how the editor's panel joins an open import with a version saved elsewhere. The first
 * pass has no edits of its own, the second edits fields and items before the other version
 * arrives, and the last removes an item that came from there. The steps share one panel, so their
 * order matters.
 */
import { expect, test } from "vitest";
import { createTestImportsShell } from "../testing/importsShell";
import { changeImport } from "./editor/importDraft";
import { changeImportItem, openImportItemEditor, removeImportItem, saveImportItem } from "./editor/itemActions";
import { openImportEditor } from "./editor/openEditor";
import { createImportPanel, showImports } from "./editor/panelState";
import { normalizeImportRecord } from "./normalizeImport";

const build = (updatedAt: string, names: Record<string, string>, costs = {}, notes = "") =>
  normalizeImportRecord({
    id: "may",
    storeId: "store",
    name: "Mayo",
    updatedAt,
    costs,
    notes,
    items: Object.entries(names).map(([id, name]) => ({ id, name, quantity: 5 })),
  });
const saved = build("2026-05-01", { lamp: "Lámpara", fan: "Ventilador", cup: "Vaso" });
/**
 * Against `saved`, this version renames the lamp and the fan, drops the cup, adds a bag and sets a
 * cost and a note.
 */
const savedElsewhere = build(
  ...([
    "2026-05-02",
    { lamp: "Lámpara LED", fan: "Ventilador azul", bag: "Bolso" },
    { customsCop: 7 },
    "Llega el lunes",
  ] as const),
);

test("an import that two devices change keeps what each of them did", async () => {
  const panel = createImportPanel(() => createTestImportsShell());
  const read = () => {
    const { draft, receipt } = panel.store.getState();
    return { ...draft, names: draft.items.map(({ name }) => name), counted: receipt.items?.map(({ name }) => name) };
  };
  await openImportEditor(panel, saved);
  showImports(panel, [savedElsewhere]);
  expect(read()).toMatchObject({ notes: "Llega el lunes", names: ["Lámpara LED", "Ventilador azul", "Bolso"] });

  await openImportEditor(panel, saved);
  changeImport(panel, { name: "Mayo y junio", costs: { ...saved.costs, serviceCostCop: "9" } });
  // The fan is the item that both sides rename, so it shows whose edit wins.
  openImportItemEditor(panel, saved.items[1]);
  changeImportItem(panel, { name: "Ventilador de techo" });
  saveImportItem(panel);
  openImportItemEditor(panel);
  changeImportItem(panel, { name: "Mesa" });
  saveImportItem(panel);
  showImports(panel, [savedElsewhere]);
  // The lamp is untouched here and takes the other name, the fan keeps the local edit, the
  // untouched cup goes, and the unknown bag comes last.
  const names = ["Lámpara LED", "Ventilador de techo", "Mesa", "Bolso"];
  expect(read()).toMatchObject({ name: "Mayo y junio", notes: "Llega el lunes", names, counted: names });
  expect(read().costs).toMatchObject({ serviceCostCop: "9", customsCop: 7 });

  // The bag stays away only if the panel now counts it as known from the earlier join. Otherwise
  // it would be added again as a new item.
  removeImportItem(panel, "bag");
  showImports(panel, [{ ...savedElsewhere, updatedAt: "2026-05-03" }]);
  expect(read().names).toEqual(names.slice(0, 3));
});
