import { expect, test, vi } from "vitest";
import { PROFILE_CLOSED } from "../../../src/core/rules/deviceRequests";
import { TableDraft } from "../../draft";
import { ServiceError } from "../../errors";
import { isRecord } from "../../exchange";
import type { PlainRecord } from "../../firestore/values";
import { groups, type VisitorName, visitorNames, visitors } from "./accessTable";
import { openFunctions } from "./askFunction";
import { functionRows, thingNames } from "./functionTable";

vi.stubEnv("VITE_DEVELOPER_EMAILS", visitors.maker.email);

const { functions, shop, ask } = await openFunctions();

/** The refusals that tell a visitor no more than that there is nothing for them. */
const REFUSALS = ["PERMISSION_DENIED", "UNAUTHENTICATED", "NOT_FOUND"];

/** The visitor has to open a profile first. */
const asksForPin = ({ details }: ServiceError) => isRecord(details) && details.code === PROFILE_CLOSED;

/**
 * Returns whether a function lets the visitor in. Each call finds the shop as it was when it opened, since no change is
 * kept.
 */
async function isLetIn(functionName: string, visitor: VisitorName, request?: PlainRecord): Promise<boolean> {
  try {
    await ask(new TableDraft(shop), functionName, visitor, request);
    return true;
  } catch (error) {
    if (error instanceof ServiceError) return !REFUSALS.includes(error.status) && !asksForPin(error);
    throw error;
  }
}

test("each function lets in whom the table names, and nobody else", async () => {
  const named: string[] = [];
  const found: string[] = [];
  for (const [names, who, request] of functionRows) {
    const expected = who.split(" ").flatMap((name) => groups[name] ?? [name as VisitorName]);
    for (const name of names.split(" ")) {
      const letIn: VisitorName[] = [];
      for (const visitor of visitorNames) if (await isLetIn(name, visitor, request)) letIn.push(visitor);
      const what = `${name} ${JSON.stringify(request ?? {})}`;
      found.push(`${what}: ${letIn.join(" ")}`);
      named.push(`${what}: ${visitorNames.filter((visitor) => expected.includes(visitor)).join(" ")}`);
    }
  }
  expect(found).toEqual(named);
});

test("nobody reaches a store's things through another one in which they work", async () => {
  const found: string[] = [];
  for (const [names, who, request] of functionRows) {
    if (who === "everybody" || !thingNames.some((name) => name in (request ?? {}))) continue;
    for (const name of names.split(" ")) {
      for (const visitor of ["otherStore", "everywhere", "owner"] as const) {
        const isIn = await isLetIn(name, visitor, { ...request, storeId: "s2" });
        if (isIn) found.push(`${visitor} ${name} ${JSON.stringify(request)}`);
      }
    }
  }
  expect(found).toEqual([]);
});

test("each function has a row", () => {
  const named = new Set(functionRows.flatMap(([names]) => names.split(" ")));
  expect([...functions.keys()].filter((name) => !named.has(name))).toEqual([]);
});
