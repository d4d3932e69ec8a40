/*
 * Checks the rules for a poster's settings and the name of its image file. Unusable values fall
 * back to the defaults, and of two stored versions the one with the later time is shown. The
 * versions hold only a phone text and a time, so the text tells which one won.
 */
import { expect, test } from "vitest";
import { buildCatalogQrFileName } from "./exportPoster";
import {
  chooseCatalogQrSettings,
  clampQrLogoSize,
  getDefaultCatalogQrSettings,
  normalizeCatalogQrSettings,
  stampCatalogQrChange,
} from "./posterSettings";

const defaults = getDefaultCatalogQrSettings("#0f766e");

test("whatever a record lacks or can't mean is as on a new poster", () => {
  expect(normalizeCatalogQrSettings(null, defaults)).toEqual(defaults);
  const odd = {
    qrColor: "rgb(124, 45, 18)",
    backgroundColor: "#12",
    phoneEnabled: "no",
    displayName: ` ${"a".repeat(60)}`,
  };
  // The name is trimmed before it is cut, so the leading space doesn't use up one of the 46
  // characters. "no" isn't a boolean and leaves the switch at its default.
  expect(normalizeCatalogQrSettings(odd, defaults)).toEqual({
    ...defaults,
    qrColor: "#7c2d12",
    displayName: "a".repeat(46),
  });
  // 0 and "many" become the default of 176 before the limits apply, while 20 is a usable number
  // and is raised to 96.
  expect([300, 0, 97.4, "many", 20].map(clampQrLogoSize)).toEqual([216, 176, 97, 176, 96]);
});

const early = { phoneText: "early", updatedAt: "2026-01-01T10:00:00.000Z" };
const late = { phoneText: "late", updatedAt: "2026-01-01T10:00:01.000Z" };
/**
 * This time can't be parsed and is read as 0, so it loses to a version with a real time.
 */
const undated = { phoneText: "undated", updatedAt: "yesterday" };

// An empty record counts as missing. The cloud wins only with a strictly later time, so at equal
// times the device's version stays.
test.each([
  { what: "none", local: undefined, synced: undefined, shown: "" },
  { what: "the device's alone", local: early, synced: {}, shown: "early" },
  { what: "the cloud's alone", local: undefined, synced: undated, shown: "undated" },
  { what: "a later one on the device", local: late, synced: early, shown: "late" },
  { what: "a later one in the cloud", local: early, synced: late, shown: "late" },
  { what: "two of the same time", local: early, synced: { ...late, updatedAt: early.updatedAt }, shown: "early" },
  { what: "one without a time", local: undated, synced: early, shown: "early" },
])("of $what, the poster shows “$shown”", ({ local, synced, shown }) => {
  expect(chooseCatalogQrSettings(local, synced, defaults).phoneText).toBe(shown);
});

test("a change counts also on a device whose clock is behind", () => {
  const shown = normalizeCatalogQrSettings(late, defaults);
  // The clock is one second behind the stored change, so the stamp is that change's time plus one
  // millisecond, 10:00:01.001.
  const changed = { phoneText: "new", updatedAt: stampCatalogQrChange(shown, Date.parse(early.updatedAt)) };
  expect(chooseCatalogQrSettings(changed, late, defaults).phoneText).toBe("new");
});

test.each([
  ["Panadería La Espiga", "QR-catalogo-Panaderia-La-Espiga.png"],
  ["Café Ñandú", "QR-catalogo-Cafe-Nandu.png"],
  [" ¡! ", "QR-catalogo-Quorvi.png"],
])("the poster of “%s” is saved as %s", (name, filename) => {
  expect(buildCatalogQrFileName(name)).toBe(filename);
});
