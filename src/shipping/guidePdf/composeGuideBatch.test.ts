/*
 * Composes batches from small guides made on the spot and reads the resulting PDF back. The tests
 * cover how labels are spread over pages, which files are reported as failed, which kinds of
 * protection can be read, and what an empty batch returns. The last one checks how a guide is
 * recognized as TCC's, which decides whether it gets a sheet of its own.
 */
import { type EncryptionAlgorithm, PDFDocument, type SecurityOptions } from "pdf-lib";
import { expect, test, vi } from "vitest";
import { readPdfTexts } from "../../core/documents/testing/readPdfTexts";
import { composeGuideBatchPdf } from "./composeGuideBatch";
import { isTccCarrierGuide } from "./tccGuide";

async function createGuide(carrierName = "", pageCount = 1, protection?: SecurityOptions) {
  const document = await PDFDocument.create();
  if (protection) document.encrypt(protection);
  for (let page = 0; page < pageCount; page++) document.addPage([612, 792]).drawText("Guía");
  return { carrierName, blob: new Blob([(await document.save()) as Uint8Array<ArrayBuffer>]) };
}

test("labels share pages around a sheet that is one guide's own, and what can't be read is left out", async () => {
  const broken = { carrierName: "", blob: new Blob(["<html>"]) };
  const [label, tcc, locked] = [
    await createGuide(),
    await createGuide("tcc", 2),
    await createGuide("", 1, { userPassword: "1234" }),
  ];
  const onProgress = vi.fn();
  // The same object stands for five labels, so this also shows that repeated guides are printed
  // each time and not merged.
  const guides = [label, label, tcc, broken, label, locked, label, label];
  const batch = await composeGuideBatchPdf(guides, "hoy", onProgress);
  expect(batch.includedGuideFiles).toEqual([label, label, tcc, label, label, label]);
  // A partial match, since each failed file comes back as a copy with its `error` added.
  expect(batch.failedGuideFiles).toMatchObject([broken, locked]);
  // Failed guides count as completed too, so progress still reaches 8 of 8.
  expect(onProgress.mock.calls).toEqual([1, 2, 3, 4, 5, 6, 7, 8].map((completed) => [completed, 8]));

  const composed = await PDFDocument.load((await batch.blob?.arrayBuffer()) as ArrayBuffer);
  // Each guide page that is drawn is an XObject of the output page, so counting them tells how
  // many it holds. The first page stays open across TCC's sheet and takes four labels; the sheet
  // holds TCC's two pages, and the fifth label starts a third page.
  const drawnCounts = composed.getPages().map(({ node }) => node.normalizedEntries().XObject.keys().length);
  expect(drawnCounts).toEqual([4, 2, 1]);
  expect(composed.getSubject()).toBe("Generado por Quorvi: hoy");
});

test.each<EncryptionAlgorithm>(["RC4-128", "AES-128", "AES-256"])(
  "a guide that anybody may open and only its carrier may edit is printed, protected with %s",
  async (algorithm) => {
    // Without a user password the file opens for anybody, unlike the locked guide above, which
    // needs one and fails.
    const protection = { ownerPassword: "carrier", permissions: {}, algorithm, allowWeakCryptography: true };
    const { blob } = await composeGuideBatchPdf([await createGuide("", 1, protection)], "", () => {});
    // Reading the text back shows that the content was decrypted; a page count would be right even
    // for garbled content.
    expect(await readPdfTexts(new Uint8Array((await blob?.arrayBuffer()) as ArrayBuffer))).toEqual(["Guía"]);
  },
);

test("without any guide there is no file", async () => {
  const empty = { carrierName: "", blob: new Blob([]) };
  const { blob, failedGuideFiles } = await composeGuideBatchPdf([empty], "", () => {});
  expect(blob).toBeNull();
  expect(failedGuideFiles).toMatchObject([{ error: new Error("guide-pdf-empty") }]);
});

// The name may come from the guide itself or from several places in its order. Dots and further
// words after it are accepted, but a mention of TCC inside another carrier's name isn't enough.
test.each([
  [{ carrierName: "tcc" }, true],
  [{ order: { shipping: { envios99: { carrierName: "T.C.C. Mensajería" } } } }, true],
  [{ order: { shippingQuoteSnapshot: { transportadora: { nombre: "TCC" } } } }, true],
  [{ order: { shipping: { carrierName: "Interrapidísimo (antes TCC)" } } }, false],
])("%j is a guide of TCC: %s", (guide, isTcc) => {
  expect(isTccCarrierGuide(guide)).toBe(isTcc);
});
