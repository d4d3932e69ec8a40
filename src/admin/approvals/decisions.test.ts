import "fake-indexeddb/auto";
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { PlainRecord } from "../../../backend/firestore/values";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { AuthorizationLog, RequestType } from "../../customers/authorizations/authorizationLog";
import { getTurnCash } from "../../finance/drawer/turnCash";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { getNextTurnId } from "../../pos/register/turnOpening";
import { checkCredential } from "../team/profileCredential";
import type { Decision } from "./decisions";

const { session, cloud } = await openTestShop();
const { stockClient } = await import("../../core/backend/backendClients");
const { createDecisions } = await import("./decisions");
const { readSubject } = await import("./readSubject");
setAccountDataOwner(session.ownerUid);

const shirt = {
  name: "Camisa",
  stock: 7,
  variants: ["S", "M"].map((name, index) => ({ id: name, name, stock: 3 + index })),
};
const wheat = { groupId: "pantry", componentGroupId: "pantry", componentId: "wheat", quantity: 2 };
const inventory = {
  shirt,
  bread: { name: "Pan", componentStockEnabled: true, componentRequirements: [wheat] },
  pantry: {
    name: "Despensa",
    inventoryItemType: "component_group",
    stock: 10,
    componentItems: [{ id: "wheat", name: "Trigo", stock: 10 }],
  },
};
const items = [
  { productId: "shirt", name: "Camisa", variantId: "S", variantName: "S", quantity: 1 },
  { productId: "shirt", name: "Camisa", variantId: "M", variantName: "M", quantity: 2 },
  { productId: "bread", name: "Pan", quantity: 3, componentStockEnabled: true, componentRequirements: [wheat] },
  { productId: "gone", name: "Gorra", quantity: 1 },
];

let told: string[] = [];
beforeEach(async () => {
  told = [];
  await cloud((store) => {
    for (const name of ["finances", "sales", "authorization_logs", "shifts"]) {
      for (const [id] of store.list(name)) store.delete(name, id);
    }
    for (const [id, product] of Object.entries(inventory)) store.set("inventory", id, { storeId: "s1", ...product });
    store.set("sales", "v1", { storeId: "s1", total: 9, items, updatedAt: "2026-03-05T10:00:00.000Z" });
    store.set("shifts", "yesterday", {
      storeId: "s1",
      profileId: "luz",
      status: "closed",
      endTime: "2026-03-04T20:00:00.000Z",
      actualCash: 200_000,
    });
    store.set("customers", "rosa", { storeId: "s1", name: "Rosa", phone: "300", address: "Carrera 9" });
    store.set("profiles", "luz", { storeId: "s1", name: "Luz", role: "sales", pin: "1111" });
  });
});

const inCloud = (collection: string, id: string) => cloud((store) => store.get(collection, id));
const countIn = (collection: string) => cloud((store) => store.list(collection).length);

let requestCount = 0;

async function request(type: RequestType, fields: PlainRecord = {}): Promise<AuthorizationLog> {
  const id = `request-${++requestCount}`;
  const asked = { storeId: "s1", type, status: "pending", profileId: "luz", profileName: "Luz", ...fields } as const;
  await cloud((store) => store.set("authorization_logs", id, { ...asked }));
  return { ...asked, id, description: "", date: "2026-03-05T10:00:00.000Z" };
}

/** Describes a drawer with less cash than the last turn left. */
const lack = (missing: number) => ({ expectedBase: 200_000, requestedBase: 200_000 - missing });

/** Creates the decisions of a device that knows these requests. */
function openAdministration(id = "ana", requests: AuthorizationLog[] = []) {
  const { decideAuthorization, ...others } = createDecisions({
    storeId: "s1",
    administrator: { id, name: id },
    getActiveInventory: () =>
      Object.entries(inventory).map(([id, product]) => ({
        id,
        storeId: "s1",
        ...product,
      })) as InventoryProduct[],
    getRequests: () => requests,
    markDecided: (requestId, isDecided) => told.push(`${requestId} ${isDecided ? "leaves" : "returns"}`),
    onCloudRecordsWritten: (collection, [record]) => told.push(`${collection}/${record?.id}`),
    onCloudRecordDeleted: (collection, id) => told.push(`${collection}/${id} gone`),
    onStockReturned: () => told.push("stock"),
    onProfileSaved: (profile) => told.push(`profiles/${profile.id}`),
    notifyAuthorizationDecision: ({ eventType, requesterProfileId }) => told.push(`${eventType} ${requesterProfileId}`),
    showNotification: (message) => told.push(message),
  });
  /** By default the administrator sees the current record. */
  const decide: typeof decideAuthorization = async (asked, decision, view) =>
    decideAuthorization(asked, decision, { shown: await readSubject(asked), ...view });
  return { ...others, decideAuthorization: decide };
}

describe("the deletion of a sale", () => {
  const deletion = { requestedAction: "delete", saleId: "v1", originalSale: { items } };
  const listStock = async () => {
    const [shelf, pantry] = await Promise.all(["shirt", "pantry"].map((id) => inCloud("inventory", id)));
    return [shelf?.variants, pantry?.componentItems].flatMap((parts) =>
      (parts as PlainRecord[]).map(({ stock }) => stock),
    );
  };

  test("gives back each size and what went into a recipe, once, whoever approves it", async () => {
    await cloud((store) =>
      store.set("orders", "v1-order", { storeId: "s1", saleId: "v1", status: "pending_shipping" }),
    );
    const asked = await request("sale_adjustment", deletion);
    const answers = [openAdministration("ana"), openAdministration("eva"), openAdministration("ana")].map(
      ({ decideAuthorization }) => decideAuthorization(asked, "approved"),
    );
    await Promise.all(answers);
    expect(await listStock()).toEqual([4, 6, 16]);
    for (const record of [await inCloud("sales", "v1"), await inCloud("orders", "v1-order")]) {
      expect(record).toMatchObject({ status: "canceled", canceledByProfileName: "ana", authorizationLogId: asked.id });
    }
    expect(told).toContain("sales/v1");
    expect(told).toContain("authorization_approved luz");
  });

  test("says so where a carrier may still owe the money, so that its order waits for a person", async () => {
    const shipping = { enabled: true, carrierName: "Envia" };
    const order = { storeId: "s1", saleId: "v1", status: "delivered", paymentMethod: "Contra entrega", shipping };
    await cloud((store) => store.set("orders", "v1-order", order));
    await openAdministration().decideAuthorization(await request("sale_adjustment", deletion), "approved");
    expect(await inCloud("sales", "v1")).toMatchObject({ status: "canceled" });
    expect(await inCloud("orders", "v1-order")).toEqual(order);
    expect(told.at(-1)).toMatch(/^Autorizacion aprobada y venta anulada\. .*anúlalo también en Pedidos\.$/);
    await cloud((store) => store.delete("orders", "v1-order"));
  });

  test.each([true, false])(
    "takes its money out of the drawer of whoever asked, where drawers are counted: %s",
    async (cashierMode) => {
      const open = { storeId: "s1", status: "open", baseAmount: 200_000, startTime: "2026-03-05T08:00:00Z" };
      await cloud((store) => {
        store.set("stores", "s1", { cashierMode });
        store.set("shifts", "of-luz", { ...open, profileId: "luz" });
        store.set("shifts", "of-eva", { ...open, profileId: "eva" });
        store.update("sales", "v1", { shiftId: "of-eva", paymentMethod: "Efectivo" });
      });
      await openAdministration().decideAuthorization(await request("sale_adjustment", deletion), "approved");
      const [allSales = [], shifts = []] = await cloud((store) =>
        ["sales", "shifts"].map((name) => store.list(name).map(([id, row]) => ({ ...row, id }))),
      );
      const drawers = ["of-luz", "of-eva"].map((id) => {
        const turn = shifts.find((shift) => shift.id === id) ?? expect.unreachable();
        return getTurnCash(turn, { storeSales: [], allSales, orders: [], layaways: [], storeFinances: [], shifts })
          .expectedCash;
      });
      expect(drawers).toEqual(cashierMode ? [199_991, 200_009] : [200_000, 200_000]);
    },
  );

  test("takes its money out of the next drawer of whoever asked, where none was open yet", async () => {
    await cloud((store) => {
      store.set("stores", "s1", { cashierMode: true });
      store.update("sales", "v1", { shiftId: "yesterday", paymentMethod: "Efectivo" });
    });
    await openAdministration().decideAuthorization(await request("sale_adjustment", deletion), "approved");
    const yesterday = { ...(await inCloud("shifts", "yesterday")), id: "yesterday" };
    const id = getNextTurnId({ storeId: "s1", profileId: "luz" }, yesterday);
    const today = { id, profileId: "luz", baseAmount: 200_000, startTime: new Date().toISOString() };
    const allSales = [{ ...(await inCloud("sales", "v1")), id: "v1" }];
    const records = {
      storeSales: [],
      allSales,
      orders: [],
      layaways: [],
      storeFinances: [],
      shifts: [yesterday, today],
    };
    expect(getTurnCash(today, records)).toMatchObject({ cashRefunds: 9, expectedCash: 199_991 });
  });

  test.each([
    { counted: "lacked it", difference: -9, isOfCount: true },
    { counted: "still had it", difference: 0, isOfCount: false },
  ])(
    "takes its money out of the drawer that $counted when it was counted: $isOfCount",
    async ({ difference, isOfCount }) => {
      await cloud((store) => {
        store.set("stores", "s1", { cashierMode: true });
        store.update("shifts", "yesterday", { startTime: "2026-03-04T08:00:00.000Z", difference });
        store.set("shifts", "today", { storeId: "s1", status: "open", profileId: "luz" });
        store.update("sales", "v1", { shiftId: "yesterday", paymentMethod: "Efectivo" });
      });
      const asked = { ...(await request("sale_adjustment", deletion)), date: "2026-03-04T15:00:00.000Z" };
      await openAdministration().decideAuthorization(asked, "approved");
      expect(await inCloud("sales", "v1")).toMatchObject({ canceledShiftId: isOfCount ? "yesterday" : "today" });
    },
  );

  test("makes the store credit owed again that the sale had paid off", async () => {
    await cloud((store) => {
      store.update("sales", "v1", { layawayId: "c1" });
      store.set("layaways", "c1", { storeId: "s1", status: "paid" });
    });
    await openAdministration().decideAuthorization(await request("sale_adjustment", deletion), "approved");
    expect(await inCloud("layaways", "c1")).toMatchObject({ status: "active", reopenedBySaleCancelId: "v1" });
    expect(told).toContain("layaways/c1");
  });

  test("moves no stock for one that is void already", async () => {
    await cloud((store) => store.update("sales", "v1", { status: "canceled" }));
    const asked = await request("sale_adjustment", deletion);
    await openAdministration().decideAuthorization(asked, "approved");
    expect(await listStock()).toEqual([3, 4, 10]);
    expect(await inCloud("authorization_logs", asked.id)).toMatchObject({ status: "approved", approvedBy: "ana" });
    expect(await inCloud("sales", "v1")).not.toHaveProperty("authorizationLogId");
  });

  test("is agreed to for the sale that was shown, and for none that nobody has seen", async () => {
    const asked = await request("sale_adjustment", { ...deletion, originalSale: { items: [{ name: "Chicle" }] } });
    const shown = await readSubject(asked);
    await cloud((store) => store.update("sales", "v1", { total: 900_000 }));
    const { decideAuthorization } = openAdministration();
    expect(await decideAuthorization(asked, "approved", { shown })).toBe(false);
    expect(await decideAuthorization(asked, "approved", { shown: undefined })).toBe(false);
    expect(told).toContain("Lo que muestra la solicitud acaba de cambiar. Revísala de nuevo.");
    expect(await inCloud("sales", "v1")).toMatchObject({ total: 900_000 });

    await cloud((store) => store.delete("sales", "v1"));
    expect(await decideAuthorization(asked, "approved")).toBe(false);
    expect(await inCloud("authorization_logs", asked.id)).toMatchObject({ status: "pending" });
  });

  test.each(["delete", "edit"])("isn't agreed to by what another sale comes to: %s", async (requestedAction) => {
    await cloud((store) => store.update("sales", "v1", { total: 200_000 }));
    const asked = await request("sale_adjustment", { ...deletion, requestedAction, originalSale: { total: 2_000 } });
    expect(await openAdministration().decideAuthorization(asked, "approved")).toBe(false);
    expect(await inCloud("authorization_logs", asked.id)).toMatchObject({ status: "pending" });
    expect(await inCloud("sales", "v1")).toMatchObject({ total: 200_000 });
  });

  test("of store credit shows which it is, and is agreed to once its order is void", async () => {
    await cloud((store) => store.set("layaways", "c1", { storeId: "s1", status: "active", customerName: "Marta" }));
    const originalSale = { id: "layaway-c1", originalId: "c1", transactionKind: "layaway" };
    const asked = await request("sale_adjustment", { ...deletion, saleId: "layaway-c1", originalSale });
    expect(await readSubject(asked)).toMatchObject({ customerName: "Marta" });
    expect(await openAdministration().decideAuthorization(asked, "approved")).toBe(false);
    expect(await inCloud("layaways", "c1")).toMatchObject({ status: "active" });
    await cloud((store) => store.update("layaways", "c1", { status: "canceled" }));
    expect(await openAdministration().decideAuthorization(asked, "approved")).toBe(true);
    expect(await inCloud("authorization_logs", asked.id)).toMatchObject({ status: "approved" });
  });

  test("waits for a sale that is still on its way from the till", async () => {
    await cloud((store) => store.delete("sales", "v1"));
    const originalSale = { items, localFirst: { pendingSync: true, status: "pending" } };
    const asked = await request("sale_adjustment", { ...deletion, originalSale });
    expect(await openAdministration().decideAuthorization(asked, "approved")).toBe(false);
    expect(told).toContain(`${asked.id} returns`);
    expect(await inCloud("authorization_logs", asked.id)).toMatchObject({ status: "pending" });
  });
});

test("an answer that the cloud took without a word counts, and shows all that it did", async () => {
  const commitInCloud = stockClient.commitInventoryMutation;
  vi.spyOn(stockClient, "commitInventoryMutation").mockImplementationOnce(async (mutation) => {
    await commitInCloud(mutation);
    throw new Error("deadline-exceeded");
  });
  const asked = await request("cash_base_difference", lack(5_000));
  expect(await openAdministration().decideAuthorization(asked, "approved")).toBe(true);
  expect(told).toContain(`finances/cash-base-difference-${asked.id}`);
  expect(told).toContain("Autorizacion aprobada");
});

test("money that a till lacked is taken out once, also when one approves and another rejects", async () => {
  const asked = await request("cash_base_difference", lack(20_000));
  const decide = (id: string, decision: Decision) => openAdministration(id).decideAuthorization(asked, decision);
  await decide("ana", "approved");
  await decide("ana", "approved");
  told = [];
  await decide("eva", "rejected");
  expect(told).toEqual([
    `${asked.id} leaves`,
    `authorization_logs/${asked.id}`,
    "Esta solicitud ya no espera respuesta.",
  ]);
  const [record] = await cloud((store) => store.list("finances").map(([, finance]) => finance));
  expect(record).toMatchObject({
    type: "profit",
    balanceType: "profit",
    walletId: "cash",
    amount: 20_000,
    profileId: "luz",
    approvedBy: "ana",
    note: "Retiro autorizado por administrador ana de saldo de caja",
    updatedAt: expect.any(String),
  });
  expect(await countIn("finances")).toBe(1);
  await openAdministration().decideAuthorization(await request("cash_base_difference", lack(0)), "approved");
  const noted = await request("cash_base_difference", lack(30_000));
  await openAdministration().decideAuthorization(noted, "approved", { isDifferenceNoted: true });
  expect(await inCloud("authorization_logs", noted.id)).toMatchObject({ status: "approved" });
  expect(await countIn("finances")).toBe(1);
});

test("of two bases that a cashier asked for, the last one that is allowed counts, and none once the till is open", async () => {
  const [mistyped, counted, left] = await Promise.all(
    [110_000, 20_000, 30_000].map((missing) =>
      request("cash_base_difference", { turnId: "luz-turn", ...lack(missing) }),
    ),
  );
  if (!mistyped || !counted || !left) return expect.unreachable();
  await openAdministration().decideAuthorization(mistyped, "approved");
  const allowed = { ...mistyped, ...(await inCloud("authorization_logs", mistyped.id)) };
  await openAdministration("eva", [allowed, counted, left]).decideAuthorization(counted, "approved");
  const listWithdrawn = () => cloud((store) => store.list("finances").map(([, { amount }]) => amount));
  expect(await listWithdrawn()).toEqual([20_000]);
  expect(await inCloud("authorization_logs", mistyped.id)).toMatchObject({ status: "rejected", rejectedBy: "eva" });
  // All of it was there after all.
  const found = await request("cash_base_difference", { turnId: "luz-turn", ...lack(0) });
  const second = { ...counted, ...(await inCloud("authorization_logs", counted.id)) };
  await openAdministration("eva", [second, found]).decideAuthorization(found, "approved");
  expect(await listWithdrawn()).toEqual([0]);

  await cloud((store) => store.set("shifts", "luz-turn", { storeId: "s1", status: "open" }));
  expect(await openAdministration().decideAuthorization(left, "approved")).toBe(false);
  expect(told).toContain("Esta caja ya se abrió. Rechaza la solicitud.");
  expect(await listWithdrawn()).toEqual([0]);
});

test.each([
  { what: "what its last cashier had counted", status: "closed", actualCash: 150_000, taken: [10_000] },
  { what: "nothing while that cashier still sells there", status: "open", taken: [] },
])("of a shared till, whatever an older one asks for, $what is expected", async ({ taken, ...turn }) => {
  const times = { startTime: "2026-03-05T08:00:00.000Z", updatedAt: "2026-03-05T13:00:00.000Z" };
  const begun = {
    storeId: "s1",
    profileId: "eva",
    previousTurnId: "yesterday",
    baseAmount: 200_000,
    baseDifference: 0,
  };
  await cloud((store) => store.set("shifts", "morning", { ...times, ...begun, ...turn }));
  for (const missing of [50_000, 60_000]) {
    const asked = await request("cash_base_difference", lack(missing));
    expect(await openAdministration().decideAuthorization(asked, "approved")).toBe(true);
  }
  expect(await cloud((store) => store.list("finances").map(([, { amount }]) => amount))).toEqual(taken);
});

test("what the owner has taken home and noted since the count isn't taken out again", async () => {
  const at = "2026-03-04T21:00:00.000Z";
  const home = { storeId: "s1", type: "profit", walletId: "cash", amount: 150_000, createdAt: at, updatedAt: at };
  await cloud((store) => store.set("finances", "home", home));
  const asked = await request("cash_base_difference", lack(155_000));
  await openAdministration().decideAuthorization(asked, "approved");
  const [taken] = await cloud((store) => store.list("finances").filter(([id]) => id !== "home"));
  expect(taken?.[1]).toMatchObject({ amount: 5_000 });
});

test("no more leaves the drawer's account than the last turn has left there, whatever the request says", async () => {
  const asked = await request("cash_base_difference", { ...lack(0), expectedBase: 900_000, deductionAmount: 700_000 });
  expect(await openAdministration().decideAuthorization(asked, "approved")).toBe(false);
  expect(told).toContainEqual(expect.stringContaining("dejó $\u00a0200.000"));
  expect(await countIn("finances")).toBe(0);
});

test("a customer gets what was asked for, and keeps what was corrected since", async () => {
  const originalCustomer = { name: "Rosa", phone: "300", address: "Calle 1" };
  const requestedCustomer = { ...originalCustomer, name: "rosa ruiz", phone: "", email: " Rosa@Tienda.co " };
  const asked = await request("customer_update", { customerId: "rosa", originalCustomer, requestedCustomer });
  await openAdministration().decideAuthorization(asked, "approved");
  expect(await inCloud("customers", "rosa")).toMatchObject({
    name: "Rosa Ruiz",
    phone: "300",
    email: "rosa@tienda.co",
    address: "Carrera 9",
    approvedBy: "ana",
  });

  const renamed = await request("customer_update", { customerId: "rosa", requestedCustomer: { name: "Luz" } });
  const shown = await readSubject(renamed);
  await cloud((store) => store.update("customers", "rosa", { phone: "311" }));
  expect(await openAdministration().decideAuthorization(renamed, "approved", { shown })).toBe(false);
  expect(await inCloud("customers", "rosa")).toMatchObject({ name: "Rosa Ruiz" });
});

test("a new PIN opens the profile, and one of another kind changes nothing", async () => {
  const asked = await request("pin_reset");
  const { decideAuthorization } = openAdministration();
  expect(await decideAuthorization(asked, "approved", { credential: { text: "12", mode: "pin4" } })).toBe(false);
  expect(told).toEqual(["La nueva clave debe cumplir: PIN de 4 numeros"]);
  expect(await decideAuthorization(asked, "approved", { credential: { text: "2468", mode: "pin4" } })).toBe(true);
  await openAdministration("eva").decideAuthorization(asked, "approved", {
    credential: { text: "1357", mode: "pin4" },
  });
  const profile = await inCloud("profiles", "luz");
  expect(await checkCredential({ pinHash: String(profile?.pinHash) }, "2468")).toEqual({ isCorrect: true });
  expect(profile).not.toHaveProperty("pin");
});

test.each([
  { decision: "approved", approvedDiscount: 12, request: { approvedBy: "ana", rejectedBy: "" } },
  { decision: "rejected", approvedDiscount: 0, request: { approvedBy: "", rejectedBy: "ana" } },
] as const)("a discount that is $decision stays in the history when its request is gone", async (expected) => {
  const { decision, approvedDiscount } = expected;
  const id = `to-be-${decision}`;
  const asked = {
    storeId: "s1",
    status: "pending",
    cashierId: "luz",
    customerName: "",
    requestedDiscount: 12,
    subtotal: 50_000,
  };
  await cloud((store) => store.set("discount_requests", id, asked));
  const discount = { ...asked, id } as never;
  await openAdministration().decideDiscountRequest(discount, decision, 12);
  expect(await inCloud("discount_requests", id)).toMatchObject({
    status: decision,
    approvedDiscount,
    ...expected.request,
  });
  expect(await inCloud("authorization_logs", `discount-${id}`)).toMatchObject({
    type: "discount",
    status: decision,
    approvedDiscount,
    approvedBy: "ana",
    customerName: "Cliente Final",
  });
});
