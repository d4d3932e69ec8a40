/*
 * Downloads the same guide three times against a fake Android shell: first with a full disk, then
 * with room, then with the file already on the device. It checks the notices, and that a guide is
 * marked as printed only when its file was saved or opened.
 */
import { expect, test, vi } from "vitest";
import { openAndroidShell } from "../../../core/native/testing/androidShell";
import { QuickFileReader } from "../../../core/native/testing/quickFileReader";
import { openTestDesk } from "../testing/shippingDesk";

const loadEnvios99GuidePdf = vi.fn(async () => new Blob(["%PDF-"]));
const markGuidePrinted = vi.fn();
vi.mock("../../../shipping/guidePdf/loadGuidePdf", () => ({ loadEnvios99GuidePdf }));
vi.mock("./markGuides", () => ({ markGuidePrinted }));
vi.stubGlobal("FileReader", QuickFileReader);

const order = { id: "o1", orderNumber: "QV-7", shipping: { envios99: { guideNumber: "240" } } };

test("a guide is downloaded once, and opened from the device after that", async () => {
  let isDiskFull = true;
  const { calls } = openAndroidShell({
    QuorviFileSaver: {
      saveBase64FileToDownloads() {
        if (isDiskFull) throw new Error("ENOSPC");
        return { saved: true, uri: "content://1" };
      },
      openDownloadedFile: { opened: true },
    },
  });
  // Imported here and not at the top, because the hoisted vi.mock factories read
  // loadEnvios99GuidePdf and markGuidePrinted, which must be initialised by the time they run.
  const { downloadGuidePdf } = await import("./downloadGuidePdf");
  const { desk, notices } = openTestDesk({ data: { orders: [order] } });
  await downloadGuidePdf(desk, order);
  expect(notices).toEqual(["No se pudo descargar la guia 99Envios."]);
  expect(markGuidePrinted).not.toHaveBeenCalled();

  isDiskFull = false;
  await downloadGuidePdf(desk, order);
  await downloadGuidePdf(desk, order);
  expect(notices.slice(1)).toEqual(["Guia QV-7 descargada en PDF.", "Guia QV-7 abierta desde Descargas."]);
  // The PDF is loaded for the failed save and for the successful one; the third call opens the
  // saved file. Marking also happens twice, but for the second and third calls.
  expect(loadEnvios99GuidePdf).toHaveBeenCalledTimes(2);
  expect(markGuidePrinted).toHaveBeenCalledTimes(2);
  expect(calls.at(-1)).toMatchObject({ method: "openDownloadedFile", options: { uri: "content://1" } });
});
