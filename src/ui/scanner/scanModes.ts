import type { BarcodeFormat } from "barcode-detector/ponyfill";

/** What a scanner looks for, how often, and in which part of the camera's picture. */
export type ScanMode = "qr" | "barcode" | "both";

export interface Size {
  width: number;
  height: number;
}

interface ScanModeRules {
  formats: BarcodeFormat[];
  framesPerSecond: number;
  measureBox(view: Size): Size;
}

const BAR_CODES: BarcodeFormat[] = ["code_128", "code_39", "ean_13", "ean_8", "upc_a", "upc_e"];

const SCAN_MODES: Record<ScanMode, ScanModeRules> = {
  qr: {
    formats: ["qr_code"],
    framesPerSecond: 18,
    measureBox({ width, height }) {
      const side = takeShare(Math.min(width, height), 0.76, { min: 220, max: 380 });
      return { width: side, height: side };
    },
  },
  barcode: {
    formats: BAR_CODES,
    framesPerSecond: 24,
    measureBox(view) {
      const width = takeShare(view.width, 0.88, { min: 260, max: 460 });
      return { width, height: takeShare(width, 0.36, { min: 120 }) };
    },
  },
  both: {
    formats: ["qr_code", ...BAR_CODES],
    framesPerSecond: 20,
    measureBox: ({ width, height }) => ({
      width: takeShare(width, 0.82, { min: 260, max: 440 }),
      height: takeShare(Math.min(width, height), 0.58, { min: 170, max: 320 }),
    }),
  },
};

/** The rules of a mode. An unknown one, as an old setting may hold it, reads everything. */
export function getScanModeRules(mode: string | undefined): ScanModeRules {
  return SCAN_MODES[mode === "qr" || mode === "barcode" ? mode : "both"];
}

function takeShare(length: number, share: number, { min = 0, max = Number.POSITIVE_INFINITY }): number {
  return Math.max(min, Math.min(max, Math.floor(length * share)));
}
