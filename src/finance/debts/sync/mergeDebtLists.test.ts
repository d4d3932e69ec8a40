/*
 * Checks mergeDebtLists with a single debt, "rent", which each case puts into or leaves out of
 * three lists: the device's when the cloud was asked, the device's when it answered, and the
 * cloud's. The versions carry different names, so the name left after the merge shows which side
 * won, and an empty result shows that the debt is gone.
 */
import { expect, test } from "vitest";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { mergeDebtLists } from "./mergeDebtLists";

/**
 * Takes one digit only: 5 gives 15:05, while 10 would give the invalid minute 010.
 */
const at = (minute: number) => `2026-03-05T15:0${minute}:00.000Z`;
const confirmed = (name: string, minute: number) =>
  normalizeFinanceDebt({ id: "rent", name, updatedAt: at(minute), cloudUpdatedAt: at(minute) }, "s1");
/**
 * Either of the two overrides would be enough for isWaitingForCloud to be true.
 */
const waiting = (name: string, minute: number): FinanceDebtRecord => ({
  ...confirmed(name, minute),
  cloudUpdatedAt: "",
  cloudSyncPending: true,
});

interface Case {
  what: string;
  /** The device's record when the cloud was asked, and when it answered. */
  asked: FinanceDebtRecord | null;
  /**
   * Left out, it equals `asked`. Null means deleted while the cloud answered, since a default
   * replaces only undefined.
   */
  local?: FinanceDebtRecord | null;
  cloud: FinanceDebtRecord | null;
  deletedIds?: string[];
  kept: string | undefined;
}

test.each<Case>([
  { what: "a change from elsewhere comes here", asked: confirmed("old", 1), cloud: confirmed("new", 2), kept: "new" },
  {
    what: "a clock that is behind doesn't hold a change back",
    asked: confirmed("old", 5),
    cloud: confirmed("new", 2),
    kept: "new",
  },
  {
    what: "a change that waits for the cloud stays",
    asked: waiting("own", 1),
    cloud: confirmed("new", 2),
    kept: "own",
  },
  {
    what: "one that arrived while the cloud answered stays",
    asked: confirmed("old", 1),
    local: confirmed("own", 3),
    cloud: confirmed("old", 1),
    kept: "own",
  },
  { what: "what was deleted elsewhere goes", asked: confirmed("old", 1), cloud: null, kept: undefined },
  { what: "what the cloud has never had stays", asked: waiting("own", 1), cloud: null, kept: "own" },
  {
    what: "what was deleted while the cloud answered stays deleted",
    asked: confirmed("old", 1),
    local: null,
    cloud: confirmed("old", 1),
    kept: undefined,
  },
  { what: "what is new elsewhere comes here", asked: null, cloud: confirmed("new", 1), kept: "new" },
  {
    what: "what the cloud has still to delete stays deleted",
    asked: null,
    cloud: confirmed("old", 1),
    deletedIds: ["rent"],
    kept: undefined,
  },
])("$what", ({ asked, local = asked, cloud, deletedIds = [], kept }) => {
  const list = (record: FinanceDebtRecord | null) => (record ? [record] : []);
  const merged = mergeDebtLists({ asked: list(asked), local: list(local), cloud: list(cloud), deletedIds });
  // Comparing the whole list also catches a debt that was taken from both sides.
  expect(merged.map(({ name }) => name)).toEqual(kept ? [kept] : []);
});
