import { afterEach, expect, test, vi } from "vitest";
import { SeededChoice } from "../../src/core/runtime/testing/seededChoice";
import type { RestaurantAccount } from "../../src/restaurant/account/restaurantAccount";
import { Database } from "../database";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { restaurantAccountFunctions } from "../functions/restaurantAccounts";
import { restaurantGuestFlowFunctions } from "../functions/restaurantGuestFlow";
import { restaurantOrderFunctions } from "../functions/restaurantOrders";
import { restaurantTableFunctions } from "../functions/restaurantTables";
import { readRecords, readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { callFrom } from "../testing/callFrom";
import { TABLE_COLLECTION } from "./tables";

const functions = {
  ...restaurantAccountFunctions,
  ...restaurantGuestFlowFunctions,
  ...restaurantOrderFunctions,
  ...restaurantTableFunctions,
};
const place = { ownerUid: "ana", storeId: "s1" };
const tableIds = ["1", "2", "3", "4", "5", "6"];
const items = [{ productId: "soup", quantity: 1 }];
const MEAL_MS = 25 * 60_000;
afterEach(() => vi.useRealTimers());

/** People who came together, as a waiter remembers them. */
interface Group {
  name: string;
  tables: Set<string>;
  /** The ids of their orders that nobody has voided. */
  orders: Set<string>;
  everOrdered: string[];
  phones: PlainRecord[];
  /** How the door knows them, if it has led them to their table. */
  entryId: string;
  hasLeft: boolean;
}

/**
 * Plays an evening in which groups sit down, order by phone or from a waiter, move, take a second table, and leave.
 * Returns what the restaurant's tables and accounts say in another way than it was, and how it came to that.
 */
async function playEvening(seed: number, marksDishes: boolean): Promise<string[]> {
  vi.useFakeTimers({ toFake: ["Date"] });
  const choice = new SeededChoice(seed);
  const pick = <Item>(from: Iterable<Item>) => {
    const list = [...from];
    return list.length > 0 ? choice.of(list) : undefined;
  };
  const database = await Database.open();
  await database.change((draft) => {
    const [account, root] = [new PlainDocuments(draft, accountDataPath("ana")), new PlainDocuments(draft, "")];
    account.set("stores", "s1", { businessType: "restaurant", restaurant: { enabled: true } });
    account.set("inventory", "soup", { storeId: "s1", name: "soup", price: 10_000, stock: 9_000 });
    root.set("public_catalogs", "fogon", place);
    for (const id of tableIds) root.set(TABLE_COLLECTION, id, { ...place, tableCode: id, accessKey: `printed-${id}` });
  });
  const groups: Group[] = [];
  const [story, differences]: [string[], string[]] = [[], []];
  let keyCount = 0;

  /** Returns the refusal's text as `refused`, where the restaurant refuses. */
  const call = async (name: string, request: PlainRecord, isGuest = false): Promise<PlainRecord> => {
    const key = `key-${keyCount++}`;
    const caller = isGuest ? undefined : ({ uid: "ana", provider: "google.com" } as const);
    const known = isGuest ? { catalogId: "fogon" } : place;
    try {
      const keyed = { ...known, idempotencyKey: key, actionId: key, ...request };
      return await callFrom(`10.0.0.${keyCount % 250}`, { database, functions, caller }, name, keyed);
    } catch (error) {
      if (!(error instanceof ServiceError)) throw error;
      return { refused: error.message };
    }
  };
  const scan = async (tableCode: string): Promise<PlainRecord> => {
    const phone = { tableCode, participantId: `phone-${keyCount}` };
    const printed = { ...phone, tableAccessKey: `printed-${tableCode}` };
    const { sessionAccessKey } = await call("restaurantTableExchangeAccess", printed, true);
    return { ...phone, tableAccessKey: sessionAccessKey };
  };
  const orderByPhone = async (phone: PlainRecord): Promise<PlainRecord> => {
    const chosen = { ...phone, billingMode: "shared", items };
    const { refused, tableSessionId, roundId } = await call("restaurantTableFinalizeSelection", chosen, true);
    return refused ? { refused } : call("restaurantTableCreateOrder", { ...phone, tableSessionId, roundId }, true);
  };
  const order = async (group: Group, ordering: Promise<PlainRecord>) => {
    const answer = await ordering;
    story.push(`${group.name} orders: ${answer.orderId ?? answer.refused}`);
    if (!answer.orderId) return;
    group.orders.add(String(answer.orderId));
    group.everOrdered.push(String(answer.orderId));
  };

  const listPresent = () => groups.filter(({ hasLeft }) => !hasLeft);
  const listTaken = () => listPresent().flatMap(({ tables }) => [...tables]);
  const listFree = () => tableIds.filter((id) => !listTaken().includes(id));
  const sitDown = (tableId: string, entryId = ""): Group => {
    const name = `Group ${groups.length + 1}`;
    const group = { name, tables: new Set([tableId]), orders: new Set<string>(), everOrdered: [], phones: [], entryId };
    groups.push({ ...group, hasLeft: false });
    story.push(`${name} sits down at ${tableId}`);
    return groups.at(-1) as Group;
  };
  const relocate = async (group: Group, targets: string[], action: "move" | "merge") => {
    const [sourceTableId, targetTableId] = [pick(group.tables), pick(targets)];
    if (!sourceTableId || !targetTableId || sourceTableId === targetTableId) return;
    const { refused } = await call("restaurantStaffRelocateTable", { sourceTableId, targetTableId, action });
    story.push(`${group.name}: ${action} ${sourceTableId} ${targetTableId}`);
    if (refused) differences.push(`${action} was refused: ${refused}`);
    if (action === "move") group.tables.delete(sourceTableId);
    group.tables.add(targetTableId);
  };

  const deeds = {
    async arrive() {
      const tableId = pick(listFree());
      if (tableId) await order(sitDown(tableId), call("restaurantStaffCreateOrder", { tableId, items }));
    },
    async arriveAtDoor() {
      const tableId = pick(listFree());
      if (!tableId) return;
      const form = { kind: "waitlist", guestDisplayName: "Eva", partySize: 2 };
      const { id: entryId, revision } = (await call("restaurantGuestFlowSave", form)).entry as PlainRecord;
      await call("restaurantGuestFlowSeat", { entryId, expectedRevision: revision, tableId });
      sitDown(tableId, String(entryId));
    },
    async lookAtMenu(group: Group) {
      group.phones.push(await scan(pick(group.tables) ?? ""));
    },
    async orderByPhone(group: Group) {
      const phone = pick(group.phones);
      if (phone) await order(group, orderByPhone(phone));
    },
    async orderFromWaiter(group: Group) {
      await order(group, call("restaurantStaffCreateOrder", { tableId: pick(group.tables), items }));
    },
    move: (group: Group) => relocate(group, [...listFree(), ...group.tables], "move"),
    async takeSecondTable(group: Group) {
      if (group.orders.size > 0) await relocate(group, listFree(), "merge");
    },
    async voidOrder(group: Group) {
      const orderId = pick(group.orders);
      if (!orderId) return;
      await call("restaurantOrderUpdateStatus", { orderId, nextStatus: "canceled", reason: "Error" });
      story.push(`${group.name} voids ${orderId}`);
      group.orders.delete(orderId);
      group.hasLeft = group.orders.size === 0;
    },
    async leave(group: Group) {
      story.push(`${group.name} leaves`);
      group.hasLeft = true;
      if (group.orders.size === 0) {
        const gone = { entryId: group.entryId, nextStatus: "completed" };
        const entries = readRecords(await call("restaurantGuestFlowList", {}), "entries");
        const expectedRevision = entries.find(({ id }) => id === group.entryId)?.revision;
        await call("restaurantGuestFlowUpdateStatus", { ...gone, expectedRevision });
        return;
      }
      vi.setSystemTime(Date.now() + MEAL_MS);
      for (const orderId of marksDishes ? group.orders : []) {
        for (const nextStatus of ["preparing", "ready", "served"]) {
          await call("restaurantOrderUpdateStatus", { orderId, nextStatus });
        }
      }
      const [orderId = ""] = group.orders;
      const account = (await listOrders()).get(orderId)?.account as RestaurantAccount;
      for (const { id: checkId, balanceDue } of account.checks) {
        await call("restaurantAccountWaiveRest", { orderId, checkId, amount: balanceDue, reason: "Invita la casa" });
      }
    },
  };

  const listOrders = () =>
    database.change((draft) => new Map(new PlainDocuments(draft, accountDataPath("ana")).list("orders")));
  async function compare(): Promise<void> {
    const orders = await listOrders();
    const accounts = groups.map(({ everOrdered }) => [
      ...new Set(everOrdered.map((id) => readText(orders.get(id) ?? {}, "restaurantAccountId"))),
    ]);
    if (accounts.some(({ length }) => length > 1)) differences.push("A group has two accounts.");
    if (new Set(accounts.flat()).size < accounts.flat().length) differences.push("Two groups share an account.");
    const tables = readRecords(await call("restaurantStaffListTables", {}), "tables");
    const taken = tables.filter(({ operationalStatus }) => operationalStatus !== "free").map(({ id }) => id);
    const expected = listTaken().sort();
    if (taken.sort().join() !== expected.join()) differences.push(`${taken} are taken, and not ${expected}.`);
  }

  const { arrive, arriveAtDoor, ...others } = deeds;
  for (let count = 0; count < 40 && differences.length === 0; count++) {
    const group = pick(listPresent());
    const deed = pick([arrive, arriveAtDoor, ...Object.values(others)]);
    if (deed && (group || deed === arrive || deed === arriveAtDoor)) await deed(group as Group);
    for (const phone of groups.filter(({ hasLeft }) => hasLeft).flatMap(({ phones }) => phones.slice(-1))) {
      if ((await orderByPhone(phone)).orderId) differences.push("Somebody has ordered from home.");
    }
    await compare();
  }
  await database.close();
  return differences.length > 0 ? [...differences, ...story] : [];
}

// The numbers choose what happens. Each evening is another one, and the same each time.
test.each([
  { seed: 3, marksDishes: true },
  { seed: 12, marksDishes: true },
  { seed: 40, marksDishes: false },
  { seed: 55, marksDishes: false },
])(
  "each group has its tables and its own bill, and who has left orders nothing: evening $seed, dishes marked $marksDishes",
  async ({ seed, marksDishes }) => {
    expect(await playEvening(seed, marksDishes)).toEqual([]);
  },
);
