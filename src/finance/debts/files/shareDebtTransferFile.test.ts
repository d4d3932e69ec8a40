// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import { openAndroidShell } from "../../../core/native/testing/androidShell";

beforeEach(() => localStorage.clear());

test.each([
  ["shares it", { shared: true }, { saved: false }, "Archivo listo para compartir."],
  ["finds no application", { cancelled: true }, { saved: true }, "Archivo generado. Compártelo desde Descargas."],
  ["has no room for it", { cancelled: true }, { saved: false }, "No se pudo generar el archivo."],
])("of a file with debts the person hears when the phone %s", async (_, shared, saved, message) => {
  openAndroidShell({ QuorviFileSaver: { shareBase64File: shared, saveBase64FileToDownloads: saved } });
  const { openTestDebts } = await import("../testing/openTestDebts");
  const { shareDebtTransferFile } = await import("./shareDebtTransferFile");
  const { panel, told } = openTestDebts([{ id: "rent", name: "Arriendo", principal: 500_000 }]);
  panel.show({ transferSelection: true });
  await shareDebtTransferFile(panel, panel.records);
  expect(told.map(({ msg }) => msg)).toEqual([message]);
  expect(panel.windows.transferSelection).toBe(message.startsWith("No"));
});
