/*
 * Checks that `asInCloud` refuses changes that wouldn't hold up under Firestore, and lets through
 * those that take their chance and time from the draft. Each case gets a database of its own with
 * 501 products, runs its `decide` wrapped, and compares either the error message or the rows that
 * are left. The refusals come only while `isChecked` is true, since otherwise the wrapper hands
 * `decide` back as it is.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { generateShortId } from "../src/core/rules/codes";
import { asInCloud } from "./asInCloud";
import { Database } from "./database";
import type { Draft } from "./draft";

const notes: string[] = [];

test.each<{ change: string; decide: (draft: Draft) => void; refusal?: string }>([
  {
    change: "draws from its draft",
    decide: (draft) => draft.set("sales", draft.newId(), { secret: draft.draw(8).toString("hex"), at: draft.now }),
  },
  { change: "gets a short id from the business rules", decide: (draft) => draft.set("sales", generateShortId(), {}) },
  { change: "draws by itself", decide: (draft) => draft.set("sales", randomUUID(), {}), refusal: "set another row" },
  {
    change: "keeps notes of its own",
    // `push` returns the new length, so the first run sets a count of 1 and the second 2: the rows
    // differ.
    decide: (draft) => draft.set("sales", "one", { count: notes.push("sold") }),
    refusal: "set another row",
  },
  {
    change: "reads all products",
    decide: (draft) => void draft.find("products", { isSold: true }),
    refusal: "more than 500 rows",
  },
  {
    change: "wants an order without an index",
    // The index is asked for before any row is read, so the row limit plays no part here.
    decide: (draft) => void draft.findPage("products", { isSold: true }, { newestBy: "soldAt", limit: 1 }),
    refusal: "requires an index",
  },
  { change: "lists what can be long", decide: (draft) => void draft.find("products", {}), refusal: "may not list" },
])("in tests, a function that $change $refusal", async ({ decide, refusal }) => {
  const database = await Database.open();
  await database.change((draft) => {
    // One more than the 500 rows that a change may read. This change isn't wrapped, so nothing is
    // counted while it fills the table.
    for (let id = 0; id < 501; id++) draft.set("products", String(id), { isSold: true });
  });
  const outcome = await database.change(asInCloud(decide)).catch((error: Error) => error.message);
  // The change ran twice, yet one row is there, because only the second run reaches the database.
  if (refusal) expect(outcome).toContain(refusal);
  else expect([outcome, [...database.rows("sales")].length]).toEqual([undefined, 1]);
});
