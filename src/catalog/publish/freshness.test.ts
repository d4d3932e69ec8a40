/*
 * Checks when a catalog counts as outdated and when it is published without asking. Each case
 * changes a few fields of one up-to-date state, so the fields it names explain the result. The
 * second test covers what stops an automatic publication and what allows it again.
 */
import { expect, test } from "vitest";
import { type CatalogKnowledge, judgeCatalogFreshness } from "./freshness";

/**
 * The first two signatures have the form that can be compared with the present one. The third
 * doesn't, so a difference from it alone proves no change.
 */
const [OLD, NEW, EARLIER_FORM] = ["catalog-v4:a:1", "catalog-v4:b:1", "catalog-v3:c:1"];

/** A catalog that is up to date, after one change that was already considered. */
const current: CatalogKnowledge = {
  current: OLD,
  heard: OLD,
  stored: OLD,
  isAsStored: false,
  changes: 1,
  handledChanges: 1,
  hasOthersChange: false,
  isUnfinished: false,
  suppressed: "",
  attempted: "",
};

// A changed signature makes the catalog outdated, but sending it also needs a reason: changes 2
// over handledChanges 1, a change by others, a broken-off publication or a missed pause. The
// reopened catalog is sent although its state is suppressed, because a missed pause overrides
// that. In the last case the new change shows that buyers miss something, yet with nothing to
// compare it isn't sent.
test.each<{ when: string; known?: Partial<CatalogKnowledge>; isOutdated: boolean; isSent: boolean }>([
  { when: "nothing has changed", isOutdated: false, isSent: false },
  { when: "a price was changed here", known: { current: NEW, changes: 2 }, isOutdated: true, isSent: true },
  { when: "another device changed a price", known: { current: NEW }, isOutdated: true, isSent: false },
  {
    when: "a buyer took the last unit",
    known: { current: NEW, hasOthersChange: true },
    isOutdated: true,
    isSent: true,
  },
  {
    when: "a buyer took one of many units",
    known: { hasOthersChange: true },
    isOutdated: false,
    isSent: false,
  },
  { when: "the store isn't all here yet", known: { current: "", changes: 2 }, isOutdated: false, isSent: false },
  {
    when: "another device has opened a paused catalog again",
    known: { current: `${NEW}:paused`, suppressed: `${NEW}:paused` },
    isOutdated: true,
    isSent: true,
  },
  { when: "a publication broke off here", known: { isUnfinished: true }, isOutdated: true, isSent: true },
  {
    when: "an earlier version published it as it is",
    known: { heard: "", stored: EARLIER_FORM, isAsStored: true, changes: 2 },
    isOutdated: false,
    isSent: false,
  },
  {
    when: "an earlier version published it, and nothing was changed since the start",
    known: { heard: "", stored: EARLIER_FORM },
    isOutdated: false,
    isSent: false,
  },
  {
    when: "nobody knows what was published, and a price was changed here",
    known: { heard: "", stored: "", changes: 2 },
    isOutdated: true,
    isSent: false,
  },
])("$when: outdated $isOutdated, published by itself $isSent", ({ known, isOutdated, isSent }) => {
  expect(judgeCatalogFreshness({ ...current, ...known })).toMatchObject({ isOutdated, isPublishedByItself: isSent });
});

test("what somebody holds back, or what has failed, isn't published by itself until something else changes", () => {
  // With nothing added, this state would be sent, like the price change above. So each false below
  // comes from the one field that is added.
  const known = { ...current, current: NEW, changes: 2 };
  const isSent = (more: Partial<CatalogKnowledge>) => judgeCatalogFreshness({ ...known, ...more }).isPublishedByItself;
  expect(isSent({ suppressed: NEW })).toBe(false);
  // The step joins both signatures, here "catalog-v4:a:1 > catalog-v4:b:1". Once d was heard
  // instead of a, it starts differently and no longer equals the attempted one.
  const attempted = judgeCatalogFreshness(known).step;
  expect(isSent({ attempted })).toBe(false);

  // Another device has published meanwhile, so returning to the state that failed is a different step.
  expect(isSent({ attempted, heard: "catalog-v4:d:1" })).toBe(true);
});
