/*
 * Follows restore points from making and listing them, through the short list in `localStorage`,
 * to comparing a point with the present design and going back to it. `config` is the full sample
 * store, for tests where the content of the design matters, and `small` has little more than a
 * brand name, so that its points fit easily. The storage is emptied before each test, since
 * several of them use the same store key.
 */
import { beforeEach, expect, test } from "vitest";
import { normalizePremiumStoreConfig } from "../../../store-design/storeConfig";
import { designSampleStore } from "../../../store-design/testing/designStore";
import { getPremiumBuilderHistoryKey } from "./keptDesigns";
import { clearPremiumRestorePoints, loadPremiumRestorePoints, savePremiumRestorePoints } from "./restorePointStorage";
import {
  addPremiumRestorePoint,
  comparePremiumRestorePoint,
  createPremiumRestorePoint,
  getRestorePointSourceLabel,
  normalizePremiumRestorePoints,
  type PremiumRestorePoint,
  restorePremiumDraft,
} from "./restorePoints";

const store = { id: "s1", name: "Luz del Sur" };
const config = normalizePremiumStoreConfig(designSampleStore(), store);
const small = normalizePremiumStoreConfig({ brand: { name: "Luz" } }, store);

beforeEach(() => localStorage.clear());

// The source becomes a slug before the lookup, so "Antes Plantilla" finds `antes-plantilla`. An
// unknown source is called Local, whereas an empty one counts as `manual`.
test.each([
  { source: "Antes Plantilla", label: "Antes de plantilla" },
  { source: "antes-madurez", label: "Local" },
  { source: "constructor", label: "Local" },
  { source: "", label: "Manual" },
])("a point of $source is called $label", ({ source, label }) => {
  expect(getRestorePointSourceLabel(source)).toBe(label);
});

// An empty `storeId` is passed over and the next field names the key. A scope without a usable
// field falls back to `default`, and a plain text is the name itself.
test.each([
  { scope: { storeId: "", catalogId: "Café Luna" }, name: "cafe-luna" },
  { scope: {}, name: "default" },
  { scope: "Café de Ana", name: "cafe-de-ana" },
])("the history lies under $name", ({ scope, name }) => {
  expect(getPremiumBuilderHistoryKey(scope)).toBe(`quorvi:premium-builder-history:v1:${name}`);
});

test("twelve points are kept, each once and in its canonical form", () => {
  let points: PremiumRestorePoint[] = [];
  // Fifteen rounds are more than the list holds, so the last ones add to a full list and must push
  // out points at its old end.
  for (let number = 1; number <= 15; number++) {
    points = addPremiumRestorePoint(points, small, store, { label: `${number}\n ${"x".repeat(100)}` });
  }
  expect(points).toHaveLength(12);
  // The line break and the space after it become one space, and the label is cut at 80 characters:
  // "15 " takes three, which leaves 77 of the hundred x.
  expect(points[0]?.label).toMatch(/^15 x{77}$/);
  // The repeated id, the entry without a snapshot and the null all drop out. Equality with the
  // first point also shows that normalizing a point again changes nothing.
  expect(normalizePremiumRestorePoints([points[0], points[0], { id: "empty" }, null], store)).toEqual([points[0]]);
  expect(createPremiumRestorePoint(small, store, { label: " " }).label).toBe("Punto de restauracion");
});

test("the device keeps the newest points that fit, also behind one that is too large", () => {
  const large = { ...small, builder: config.builder, note: "x".repeat(180_000) };
  // The ids are given because a default id consists of the source and the time in milliseconds.
  // Points made within the same millisecond would share it and be merged as duplicates.
  const points = [small, large, small].map((snapshot, place) =>
    createPremiumRestorePoint(snapshot, store, { id: `p${place}` }),
  );
  // p1 alone exceeds the 180,000 characters of the short list. It is skipped rather than ending
  // the loop, so the older p2 still gets in and the count is 2.
  expect(savePremiumRestorePoints("s1", points, store)).toMatchObject({ ok: true, count: 2, reason: "saved" });
  const stored = loadPremiumRestorePoints("s1", store);
  expect(stored.entries).toEqual([points[0], points[2]]);

  // A bare list, without the object around `entries`, can be read too. The size limit applies
  // again on loading, so p1 is left out once more.
  localStorage.setItem(stored.key, JSON.stringify(points));
  expect(loadPremiumRestorePoints("s1", store).entries).toHaveLength(2);
  // Text that can't be parsed is reported instead of thrown, and loading leaves it in place. Only
  // after clearing does the same key count as empty.
  localStorage.setItem(stored.key, "{");
  expect(loadPremiumRestorePoints("s1", store)).toMatchObject({ ok: false, entries: [], reason: "invalid-storage" });
  expect(clearPremiumRestorePoints("s1")).toEqual({ ok: true, key: stored.key, reason: "cleared" });
  expect(loadPremiumRestorePoints("s1", store).reason).toBe("empty");
});

test("a device that keeps nothing says so", () => {
  const fail = () => {
    throw new DOMException("full", "QuotaExceededError");
  };
  // Here a storage exists but each call throws, so loading answers `invalid-storage`;
  // `storage-unavailable` is for when none can be found. Saving still reports how many points
  // would have fitted.
  const full = { getItem: fail, setItem: fail, removeItem: fail };
  const points = [createPremiumRestorePoint(small, store)];
  expect(loadPremiumRestorePoints("s1", store, full).reason).toBe("invalid-storage");
  expect(savePremiumRestorePoints("s1", points, store, full)).toMatchObject({
    ok: false,
    count: 1,
    reason: "quota-or-storage-error",
  });
  expect(clearPremiumRestorePoints("s1", full).reason).toBe("storage-error");
});

test("going back brings the design of that day and leaves the shop as it is", () => {
  // The old slug and the rejected review differ from those of `present`, so the test fails if
  // either comes back with the snapshot.
  const before = createPremiumRestorePoint(
    { ...config, enabled: false, published: false, noindex: true, approvalStatus: "rejected", slug: "old" },
    store,
  );
  // The brand differs and no builder is given, so the brand name and pages expected below have to
  // come from the point.
  const present = normalizePremiumStoreConfig(
    {
      ...config,
      builder: null,
      brand: { name: "Otra" },
      slug: "luz",
      approvalStatus: "approved",
      domain: { requestedDomain: "luz.co" },
    },
    store,
  );
  const restored = restorePremiumDraft([before], before.id, present, store);
  const { enabled, published, noindex, approved, approvalStatus, premiumStoreApproval, slug, domain } = present;
  expect(restored).toMatchObject({
    enabled,
    published,
    noindex,
    approved,
    approvalStatus,
    premiumStoreApproval,
    slug,
    domain,
    brand: { name: config.brand.name },
    builder: { pages: config.builder?.pages, publish: { status: "draft" } },
  });
  expect(restorePremiumDraft([before], "gone", present, store)).toBeNull();

  // Only the brand name differs and the published version is the same, so the builder of the point
  // is taken over unchanged and the result equals the point in full.
  const edited = { ...config, brand: { ...config.brand, name: "Otra" } };
  const back = restorePremiumDraft([before], before.id, edited, store);
  expect(comparePremiumRestorePoint(before, back, store).isSame).toBe(true);
});

test("a point says what would change", () => {
  const point = createPremiumRestorePoint(config, store);
  expect(comparePremiumRestorePoint(point, config, store)).toMatchObject({
    isSame: true,
    summary: "Este punto coincide con el borrador actual.",
  });
  const renamed = { ...config, brand: { ...config.brand, name: "Otra" } };
  // `current` is the present value and `target` the one that going back would bring.
  expect(comparePremiumRestorePoint(point, renamed, store)).toMatchObject({
    isSame: false,
    differences: [{ id: "brandName", label: "Marca", current: "Otra", target: config.brand.name }],
    summary: "1 diferencia frente al borrador actual.",
  });
  // The hero title isn't among the compared summary fields, so no difference is counted. Only the
  // comparison of the whole designs notices the change.
  const reworded = { ...config, hero: { ...config.hero, title: "Otro título" } };
  expect(comparePremiumRestorePoint(point, reworded, store)).toMatchObject({ isSame: false, changedCount: 0 });
  expect(comparePremiumRestorePoint({}, config, store).summary).toBe("Este punto no tiene snapshot restaurable.");
});
