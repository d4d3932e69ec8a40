import type { BarcodeDetector, BarcodeFormat } from "barcode-detector/ponyfill";

/** The browser's own reader where it knows any of the formats, else a packaged one with the same interface. */
export async function createDetector(formats: BarcodeFormat[]): Promise<BarcodeDetector> {
  const { BarcodeDetector: OwnDetector } = globalThis as { BarcodeDetector?: typeof BarcodeDetector };
  const offered = (await OwnDetector?.getSupportedFormats()) ?? [];
  const known = formats.filter((format) => offered.includes(format));
  if (OwnDetector && known.length) return new OwnDetector({ formats: known });

  const { loadPackagedDetector } = await import("./packagedDetector");
  const PackagedDetector = await loadPackagedDetector();
  return new PackagedDetector({ formats });
}
