/*
 * The test replaces the print dialog with a recorder, prints one receipt on four kinds of paper,
 * and turns each recorded document into a PDF whose pages it measures.
 */
import { expect } from "vitest";
import { test } from "./browserTest";
import { openKit } from "./kitPage";

declare global {
  interface Window {
    /** The documents for which the print dialog was opened. */
    printed: string[];
  }
}

/**
 * A point is 1/72 inch, so a page 595 points wide measures about 209.9 mm.
 */
const MM_PER_POINT = 25.4 / 72;

test("a receipt with long texts prints once, on one page of the chosen paper", async ({ openDevice }) => {
  const device = await openDevice();
  // This script runs in every frame of the device's pages. A frame that prints reports to its
  // parent, and a top window is its own parent.
  await device.addInitScript(() => {
    window.printed = [];
    window.print = () => window.parent.printed.push(`<!doctype html>${document.documentElement.outerHTML}`);
  });
  const kit = await openKit(device, "Receipts");
  const paper = await device.newPage();
  for (const [label, widthMm] of [
    ["Rollo termico 58 mm", 58],
    ["Rollo termico 80 mm", 80],
    ["Hoja A4", 210],
    ["Hoja carta", 216],
  ] as const) {
    await kit.getByRole("button", { name: label }).click();
    await expect.poll(() => kit.evaluate(() => window.printed.length)).toBe(1);
    expect(await kit.evaluate(() => document.activeElement?.textContent)).toContain(label);
    // Emptying the list lets the next round expect exactly 1 again.
    const [html = ""] = await kit.evaluate(() => window.printed.splice(0));
    await paper.setContent(html);
    expect(await paper.locator("main").innerText()).toMatch(/Pedido #10482.*Total\s+\$\s96\.100\s+Gracias/s);

    const pages = readPageWidths(await paper.pdf({ preferCSSPageSize: true }));
    // A list of one also demands a single page. Zero digits allow less than 0.5 mm of difference,
    // so 215.9 passes for 216.
    expect(pages, label).toEqual([expect.closeTo(widthMm, 0)]);
  }
});

/** Returns the width of each page in millimetres. */
function readPageWidths(pdf: Buffer): number[] {
  return [...pdf.toString("latin1").matchAll(/\/MediaBox \[0 0 ([\d.]+)/g)].map(
    ([, width]) => Number(width) * MM_PER_POINT,
  );
}
