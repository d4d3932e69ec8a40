// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { normalizePremiumStoreConfig } from "../../../store-design/storeConfig";
import { designSampleStore } from "../../../store-design/testing/designStore";
import {
  click,
  find,
  findButton,
  insert,
  prepareTestPage,
  type TextField,
} from "../../../ui/controls/testing/testPage";
import { DRAFT_TOO_LARGE, type PremiumDraftImport } from "./importDraft";
import { PremiumHistoryPanel } from "./PremiumHistoryPanel";
import { createPremiumRestorePoint } from "./restorePoints";

const show = prepareTestPage();
const store = { id: "s1", name: "Luz del Sur" };
const config = normalizePremiumStoreConfig(designSampleStore(), store);

/**
 * Opens the panel with one restore point and lets a test choose what the export returns and what
 * the import answers. By default the export succeeds with "{}" and the import fails.
 */
function open(exported = "{}", imported: PremiumDraftImport = { ok: false, error: "No es." }) {
  // Differs from the current draft in the brand name alone, which gives the comparison a known
  // line to show.
  const before = { ...config, brand: { ...config.brand, name: "Antes" } };
  // The source must be one that the card treats as automatic, since only then does it set the
  // attribute that the first test looks for.
  const point = createPremiumRestorePoint(before, store, { id: "p1", label: "Enero", source: "antes-plantilla" });
  const handlers = {
    onCreate: vi.fn(),
    onRestore: vi.fn(),
    onClearPersistentHistory: vi.fn(),
    onExportPortableDraft: () => exported,
    onImportPortableDraft: vi.fn(() => imported),
  };
  show(
    <PremiumHistoryPanel
      entries={[point]}
      currentDraft={config}
      store={store}
      persistentHistoryCount={1}
      {...handlers}
    />,
  );
  return handlers;
}

const feedback = () => find("[role=status]").textContent;

test("a point says what would change, and takes the owner back", () => {
  const { onRestore, onCreate } = open();
  expect(find("[data-premium-builder-session-action-restore=antes-plantilla]").textContent).toContain("Enero");
  expect(find("[data-premium-builder-session-comparison-status=changed]").textContent).toContain(
    `Marca: actual ${config.brand.name} / punto Antes`,
  );
  click(findButton("Restaurar este punto"));
  expect(onRestore).toHaveBeenCalledWith("p1");

  // The first input on the page is the field for the point's name.
  const name = find<TextField>("input");
  act(() => name.focus());
  insert(name, " Final ");
  // Leaving the field passes " Final " on without waiting for the pause, so no timers are needed
  // before the press. The panel then trims it to "Final".
  act(() => name.blur());
  click(findButton("Crear punto de restauracion"));
  // The first press emptied the name, so the second one has to fall back to "Punto manual".
  click(findButton("Crear punto de restauracion"));
  expect(onCreate.mock.calls).toEqual([["Final"], ["Punto manual"]]);
});

test("a design that is taken along can be brought back, or the owner reads why not", () => {
  const { onImportPortableDraft } = open('{"a":1}');
  click(findButton("Exportar"));
  expect(find<TextField>("textarea").value).toBe('{"a":1}');
  // Nothing is pasted in between: the import sends what the export has just put into the text
  // area.
  click(findButton("Importar"));
  expect(onImportPortableDraft).toHaveBeenCalledWith('{"a":1}');
  expect(feedback()).toBe("No es.");
  // These 600,000 letters take one byte each in UTF-8, which is more than a draft may have, so the
  // export has to end in the message about its size.
  open("x".repeat(600_000));
  click(findButton("Exportar"));
  expect(feedback()).toBe(DRAFT_TOO_LARGE);
});
