/*
 * Checks `onlyPrints` with scripts that only print and with scripts that call something else,
 * alone or inside a printing call.
 */
import { expect, test } from "vitest";
import { onlyPrints } from "./pdfScripts";

// In `blueprint('all')` a letter stands before `print`, so the parenthesis isn't removed and
// counts as a call.
test.each([
  { script: "this.print({ bUI: true, bSilent: false });", isHarmless: true },
  {
    script: "var how = this.getPrintParams(); how.pageHandling = how.constants.handling.fit; this.print(how);",
    isHarmless: true,
  },
  { script: "app.launchURL('https://example.com', true); print(true);", isHarmless: false },
  { script: "blueprint('all')", isHarmless: false },
  { script: "print(this['export' + 'DataObject']({ cName: 'a.exe', nLaunch: 2 }))", isHarmless: false },
])("a PDF's script that prints and does nothing else is harmless: $script", ({ script, isHarmless }) => {
  expect(onlyPrints(script)).toBe(isHarmless);
});
