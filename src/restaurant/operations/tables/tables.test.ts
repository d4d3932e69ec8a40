import { expect, test } from "vitest";
import { readRestaurantOrder } from "../../orders/restaurantOrder";
import { readRestaurantTables, readServiceRequests, settleServiceRequest } from "../restaurantTables";
import { countTables, orderMatchesTable, updateTable } from "./occupiedTables";
import { findTableNeed, formatWait } from "./tableNeeds";

const readTable = (table: object) => readRestaurantTables([{ id: "t5", tableCode: "5", label: "Mesa 5", ...table }]);

test.each([
  [{ tableId: " T5 " }, true],
  [{ tableId: "t6", tableNumber: "5", tableLabel: "Mesa 5" }, false],
  [{ tableNumber: 5 }, true],
  [{ tableCode: "5", tableNumber: "4" }, true],
  [{ tableNumber: "4", tableLabel: "Mesa 5" }, false],
  [{ tableLabel: "mesa 5" }, true],
  [{}, false],
])("an order with %j is one of table 5: %s", (order, isOne) => {
  const [table] = readTable({});
  expect(table && orderMatchesTable(readRestaurantOrder(order), table)).toBe(isOne);
});

const at = (minute: number) => new Date(Date.UTC(2026, 0, 9, 20, minute)).toISOString();
const order = (restaurantStatus: string, minute: number, details = {}) =>
  readRestaurantOrder({ tableId: "t5", restaurantStatus, createdAt: at(minute), ...details });
const cooked = { items: [{ kitchen: { readyAt: at(25) } }, { kitchen: { readyAt: at(28) } }] };
const call = (requestType: string, tableId = "t5") => ({ id: requestType, tableId, requestType, createdAt: at(29) });

test.each([
  [{}, [], [], "Libre "],
  [{ operationalStatus: "occupied" }, [order("served", 5)], [], "Ocupada 25 min"],
  [
    { operationalStatus: "occupied" },
    [order("preparing", 12), order("received", 8)],
    [call("check", "t6")],
    "Cocina 22 min",
  ],
  [{ operationalStatus: "occupied" }, [order("preparing", 12), order("ready", 9, cooked)], [], "Servir 2 min"],
  [{ operationalStatus: "waiting", joinedCount: 3, readyCount: 1 }, [], [], "Eligiendo 1/3 "],
  [{ operationalStatus: "requesting_check" }, [order("ready", 9)], [call("check")], "Cuenta 1 min"],
  [{ operationalStatus: "occupied" }, [order("ready", 9)], [call("waiter"), call("check")], "Mesero 1 min"],
])(
  "of a table that is %j with its orders and calls, the room reads what is most urgent",
  (state, orders, calls, text) => {
    const [table] = readTable(state);
    if (!table) throw new Error("no table");
    const need = findTableNeed(table, orders, readServiceRequests(calls));
    expect(`${need.label} ${formatWait(need.since, Date.parse(at(30)))}`).toBe(text);
  },
);

test("a check that was brought is asked for no more, and the table stays taken", () => {
  const tables = readTable({ operationalStatus: "requesting_check", serviceRequestCount: 2 });
  const before = { tables, serviceRequests: readServiceRequests([call("check"), call("help")]) };
  const after = settleServiceRequest(before, "check");
  expect(after.serviceRequests.map(({ id }) => id)).toEqual(["help"]);
  expect(after.tables).toMatchObject([{ operationalStatus: "occupied", serviceRequestCount: 1 }]);
});

test.each([
  [{ operationalStatus: "free" }, [order("received", 5)], true, ["occupied", 1]],
  [{ operationalStatus: "occupied", openOrderCount: 1 }, [], true, ["free", 0]],
  [{ operationalStatus: "occupied", openOrderCount: 1 }, [], false, ["occupied", 1]],
  // Its guests sit at another one, too.
  [{ operationalStatus: "occupied" }, [], true, ["occupied", 0]],
])("a table that was %j follows its orders", (state, orders, areAllLoaded, expected) => {
  const [table] = readTable(state).map((known) => updateTable(known, orders, areAllLoaded));
  expect([table?.operationalStatus, table?.openOrderCount]).toEqual(expected);
});

test("a table whose state nobody knows is neither free nor taken", () => {
  const states = ["", "free", "occupied", "ready", "requesting_check", "cleaning"];
  const tables = readRestaurantTables(states.map((operationalStatus, id) => ({ id: `t${id}`, operationalStatus })));
  expect(countTables(tables)).toEqual({ free: 2, occupied: 3 });
});
