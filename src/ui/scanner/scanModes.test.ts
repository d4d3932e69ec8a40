/*
 * Pins the box that a scan mode measures for a given view, including the limits and an unknown
 * mode.
 */
import { expect, test } from "vitest";
import { getScanModeRules } from "./scanModes";

const COUNTER = { width: 1_000, height: 600 };
const SMALL_PHONE = { width: 300, height: 300 };

// `both` in the small view: 300 × 0.82 = 246 is raised to 260, and 300 × 0.58 = 174 stands.
test.each([
  { mode: "both", view: COUNTER, box: { width: 440, height: 320 } },
  { mode: "barcode", view: COUNTER, box: { width: 460, height: 165 } },
  { mode: "qr", view: COUNTER, box: { width: 380, height: 380 } },
  { mode: "qr", view: SMALL_PHONE, box: { width: 228, height: 228 } },
  { mode: "both", view: SMALL_PHONE, box: { width: 260, height: 174 } },
  { mode: "ean", view: COUNTER, box: { width: 440, height: 320 } },
])("$mode reads a box of $box.width × $box.height in a view of $view.width × $view.height", ({ mode, view, box }) => {
  expect(getScanModeRules(mode).measureBox(view)).toEqual(box);
});
