/*
 * Drives the whole imports page the way a person would, through labels and button texts, and
 * checks what is shown, saved or kept in `localStorage`. The helpers find fields and buttons anew
 * on each use, so they keep working after a render has replaced elements. Most of the tests are
 * about drafts: a new import that was left unsaved, and changes to a saved import that have to
 * survive closing the page. Closing is imitated by showing `null`, and opening again by showing
 * the page once more.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { insert, prepareTestPage, type TextField } from "../../ui/controls/testing/testPage";
import { createTestImportsShell } from "../testing/importsShell";
import { ImportsPage } from "./ImportsPage";
import { normalizeImportRecord } from "./normalizeImport";

const show = prepareTestPage();
beforeEach(() => {
  // Drafts outlive the page in this storage, so one test would otherwise find the import that
  // another had left behind.
  localStorage.clear();
  // Every media query matches here, whatever it asks, so all tests see the same layout.
  vi.stubGlobal("matchMedia", () => ({ matches: true, addEventListener() {}, removeEventListener() {} }));
  HTMLElement.prototype.scrollIntoView = () => {};
});

const findField = (label: string) => {
  // Compares only the beginning, because a label's text may go on after its name. The first match
  // in the document wins. Without a match the result is undefined in spite of the cast, and the
  // caller fails on it.
  const found = [...document.querySelectorAll("label")].find(({ textContent }) => textContent?.startsWith(label));
  return found?.querySelector("input") as TextField;
};
const type = (label: string, text: string) => {
  act(() => findField(label).focus());
  // Selects the old text so that the first key replaces it instead of adding to it.
  act(() => findField(label).select());
  for (const key of text) insert(findField(label), key);
};
/** Presses a button of the topmost window. */
const press = (name: string) => {
  // Dialogs are taken in document order, so the last one counts as topmost. Without a dialog, the
  // whole page is searched.
  const [page = document.body] = [...document.querySelectorAll("[role=dialog]")].reverse();
  // The text has to match exactly. A button that isn't found is passed over silently, so a wrong
  // name shows up only in a later expectation.
  const button = [...page.querySelectorAll("button")].find(({ textContent }) => textContent === name);
  return act(async () => button?.click());
};
const readPage = () => document.body.textContent;

test("an import that isn't saved yet waits on the device, and the next one after it is saved begins empty", async () => {
  const shell = createTestImportsShell();
  show(<ImportsPage shell={shell} />);
  await press("Crear primera importación");
  type("Nombre", "Accesorios");
  await press("Productos");
  await press("Agregar producto");
  type("Producto", "Lámpara");
  type("Peso caja normal kg", "12,125");
  type("Cajas", "1");
  await press("Guardar");
  await press("Cancelar");

  // Opens the draft that "Cancelar" left behind, on the tab where the person had stopped.
  await press("Nueva importación");
  expect(document.querySelector("[aria-selected=true]")?.textContent).toBe("Productos");
  // The weight was typed with a decimal comma: one box of 12,125 kg is shown as 12.13 kg. No price
  // was typed, hence US$ 0.
  expect(readPage()).toMatch(/1 und - US\$\s0 - 12\.13 kg/);
  await press("Guardar");
  // The list of calls has to match in length too, so this also proves that cancelling didn't save
  // anything.
  expect(shell.saveImport.mock.calls).toMatchObject([
    [{ name: "Accesorios", items: [{ name: "Lámpara" }] }, null, { type: "import_created" }],
  ]);
  expect(readPage()).toMatch(/IMP-\d{4}-0001/);
  await press("Nueva importación");
  expect([findField("Nombre").value, findField("Código").value]).toEqual(["", expect.stringMatching(/-0002$/)]);
});

test("a new import is kept without its photos where those don't fit", async () => {
  show(<ImportsPage shell={createTestImportsShell()} />);
  await press("Nueva importación");
  type("Nombre", "Accesorios");
  await press("Cancelar");
  // The storage was cleared before the test, so its first key is the one under which the editor
  // has just kept its draft.
  const [key = ""] = Object.keys(localStorage);
  const kept = JSON.parse(localStorage.getItem(key) ?? "");
  // Over two million characters. The test can still write them directly, but when the editor keeps
  // its draft again, it has to drop the photo and retain the rest of the product.
  const photo = `data:image/jpeg;base64,${"A".repeat(2_000_000)}`;
  localStorage.setItem(
    key,
    JSON.stringify({ ...kept, draft: { ...kept.draft, items: [{ id: "lamp", name: "Lámpara", imageAsset: photo }] } }),
  );

  await press("Nueva importación");
  type("Nombre", "Lámparas");
  await press("Cancelar");
  const { draft } = JSON.parse(localStorage.getItem(key) ?? "");
  expect(draft).toMatchObject({ name: "Lámparas", items: [{ name: "Lámpara", imageAsset: "" }] });
});

test.each([
  { what: "new", id: "june", storeId: "store", name: "Lámparas" },
  { what: "another store's", id: "june", storeId: "other", name: "" },
  { what: "saved already", id: "may", storeId: "store", name: "" },
])("an import that the device keeps is $what: a new one is called '$name'", async ({ id, storeId, name }) => {
  // Only a draft of the same store whose id isn't among the saved imports is offered again. The
  // list holds "may", so a draft with that id is ignored, as is one whose `storeId` differs from
  // the store in the key.
  const draft = { id, storeId, name: "Lámparas", items: [] };
  localStorage.setItem("quorvi-import-editor-draft:store", JSON.stringify({ draft }));
  show(<ImportsPage shell={createTestImportsShell([normalizeImportRecord({ id: "may", storeId: "store" })])} />);
  await press("Nueva importación");
  expect(findField("Nombre").value).toBe(name);
});

test("the effective rate follows from what was typed last", async () => {
  show(<ImportsPage shell={createTestImportsShell()} />);
  await press("Nueva importación");
  await press("Tasa");
  // A typed TRM gives a rate 2.5 percent higher: 4000 × 1.025 = 4100, and 3440.75 × 1.025 =
  // 3526.76875, shown as 3.526,77. A manual rate is taken as it is, and "4.200" means the same as
  // "4200" because the dot separates thousands.
  const steps = [
    ["TRM oficial", "4000", "4.100"],
    ["Tasa efectiva manual", "4200", "4.200"],
    ["Tasa efectiva manual", "4.200", "4.200"],
    ["TRM oficial", "3.440,75", "3.526,77"],
  ] as const;
  for (const [label, typed, rate] of steps) {
    type(label, typed);
    expect(readPage()).toContain(`Tasa efectiva Quorvi$\u00a0${rate}Es la TRM`);
  }
  // The last step typed a TRM, which has to empty the manual rate.
  expect(findField("Tasa efectiva manual").value).toBe("");
});

test("what was changed in a saved import is joined with what another device has saved since", async () => {
  // `may` is declared further down, which works because the test bodies run only after the module
  // has been evaluated.
  const saved = { ...may, items: [{ id: "lamp", name: "Lámpara" }] };
  show(<ImportsPage shell={createTestImportsShell([normalizeImportRecord(saved)])} />);
  await press("Mayo");
  type("Nombre", "Mayo y junio");
  show(null);

  // Differs from the first version in its notes and products but not in its name, so each side has
  // changed something that the other left alone.
  const savedElsewhere = { ...may, notes: "Llega el viernes", items: [{ id: "fan", name: "Ventilador" }] };
  const updatedAt = "2026-05-02T00:00:00.000Z";
  show(<ImportsPage shell={createTestImportsShell([normalizeImportRecord({ ...savedElsewhere, updatedAt })])} />);
  await press("Mayo");
  expect(findField("Nombre").value).toBe("Mayo y junio");
  expect(document.querySelector("textarea")?.value).toBe("Llega el viernes");
  await press("Productos");
  // The lamp wasn't touched on this device, so its removal elsewhere stands and it doesn't come
  // back.
  expect([...document.querySelectorAll("h3")].map(({ textContent }) => textContent)).toEqual(["Ventilador"]);
});

const may = { id: "may", storeId: "store", name: "Mayo", updatedAt: "2026-05-01T00:00:00.000Z" };

test("what was changed in a saved import is there again after the page was closed, until somebody discards it", async () => {
  const shell = createTestImportsShell([normalizeImportRecord(may)]);
  show(<ImportsPage shell={shell} />);
  await press("Mayo");
  type("Nombre", "Mayo y junio");
  show(null);

  show(<ImportsPage shell={shell} />);
  await press("Mayo");
  expect(findField("Nombre").value).toBe("Mayo y junio");
  await press("Cancelar");
  expect(shell.setConfirmDialog).toHaveBeenCalledOnce();
  // The shell only records the dialog, so the test confirms it by calling the action itself.
  await act(async () => shell.setConfirmDialog.mock.lastCall?.[0].action?.());
  await press("Mayo");
  expect(findField("Nombre").value).toBe("Mayo");
  // Moving through fields without typing must not count as a change. The next "Cancelar" therefore
  // asks nothing, and the count of dialogs stays at one.
  act(() => document.querySelector("textarea")?.focus());
  act(() => findField("Nombre").focus());
  await press("Cancelar");
  expect(shell.setConfirmDialog).toHaveBeenCalledOnce();
});
