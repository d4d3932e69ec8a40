import { BarcodeDetector, prepareZXingModule, purgeZXingModule } from "barcode-detector/ponyfill";
import readerUrl from "zxing-wasm/reader/zxing_reader.wasm?url";

/** Loads the package's program from our own site. By default it would come from elsewhere. */
const overrides = { locateFile: () => readerUrl };

/** The reader for browsers without one of their own. Fails when its program can't be loaded. */
export async function loadPackagedDetector(): Promise<typeof BarcodeDetector> {
  try {
    await prepareZXingModule({ overrides, fireImmediately: true });
    return BarcodeDetector;
  } catch (error) {
    // The package remembers the failure, and the next opening must try again.
    purgeZXingModule();
    throw error;
  }
}
