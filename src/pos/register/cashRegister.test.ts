import { beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { TeamProfile } from "../../core/rules/profiles";
import type { StoreRow } from "../../core/rules/storeRow";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { createPosSaleStore, emptyCreditDetails, type PosSaleState, type PosStores } from "../sale/posSaleState";
import type { PosData, PosShell } from "../sale/posShell";
import { readSaleInCommit } from "../sale/saleInCommit";
import { createTestShell } from "../testing/posShell";

const { session, cloud } = await openTestShop();
const { openCashRegister } = await import("./openCashRegister");
const { closeCashTurn } = await import("./closeCashTurn");
const { planTurnOpening } = await import("./turnOpening");
const { getClosingMs } = await import("./cashTurns");
const { buildTransaction } = await import("../commit/transactionPayload");
setAccountDataOwner(session.ownerUid);

const luis: TeamProfile = { id: "luis", name: "Luis", role: "sales", storeId: "store", permissions: [] };
const rosa: TeamProfile = { ...luis, id: "rosa", name: "Rosa" };
const lastClose: StoreRow = {
  id: "before",
  storeId: "store",
  profileId: "luis",
  status: "closed",
  startTime: "2026-01-10T08:00:00.000Z",
  endTime: "2026-01-10T20:00:00.000Z",
  expectedCash: 118_000,
  actualCash: 120_000,
};

interface Device extends PosStores {
  told: string[];
  /** What a change in the cloud looks like once this device has heard of it. */
  hear(collection: "shifts" | "authorization_logs", records: readonly StoreRow[]): void;
}

const LISTS = { shifts: "shifts", authorization_logs: "authorizationLogs" } as const;

/** One till of Luis. */
function openDevice({ data, profile = luis }: { data?: Partial<PosData>; profile?: TeamProfile } = {}): Device {
  const told: string[] = [];
  const hear: Device["hear"] = (collection, records) => {
    const list = LISTS[collection];
    shell.setState(({ data }) => {
      const rows = new Map(data[list].map((row) => [row.id, row]));
      for (const record of records) rows.set(record.id, { ...rows.get(record.id), ...record });
      return { data: { ...data, [list]: [...rows.values()] } };
    });
  };
  const shell = createStore<PosShell>(() =>
    createTestShell({
      data: { shifts: [lastClose], ...data },
      settings: { cashierMode: true, selectedProfile: profile },
      actions: {
        showNotification: (text) => told.push(text.replaceAll("\u00a0", " ")),
        onCloudRecordsWritten: (collection, records) => hear(collection as keyof typeof LISTS, records),
      },
    }),
  );
  return { sale: createPosSaleStore(), shell, told, hear };
}

const listCloud = (name: string) => cloud((documents) => documents.list(name).map(([, record]) => record));
const close = (device: Device, countedCash: string) => {
  device.sale.setState({ countedCash, dialog: "close-turn" });
  return closeCashTurn(device);
};

beforeEach(() =>
  cloud((documents) => {
    for (const name of ["shifts", "authorization_logs"]) {
      for (const [id] of documents.list(name)) documents.delete(name, id);
    }
  }),
);

test("whoever finds another base asks for it, opens with the answer, and can't use that twice", async () => {
  const till = openDevice();
  await openCashRegister(till, "100000");
  await openCashRegister(till, "100000");
  expect(till.told).toEqual([
    "Solicitud enviada al administrador para autorizar la base de caja",
    "La solicitud de base ya está pendiente de autorización",
  ]);
  const [request] = await listCloud("authorization_logs");
  expect(request).toMatchObject({
    type: "cash_base_difference",
    status: "pending",
    storeId: "store",
    profileId: "luis",
    profileName: "Luis",
    expectedBase: 120_000,
    requestedBase: 100_000,
    difference: -20_000,
    deductionAmount: 20_000,
    description: "Solicitud de apertura con base $\u00a0100.000 cuando el cierre anterior dejo $\u00a0120.000.",
  });

  const id = String(request?.id);
  await cloud((documents) => documents.update("authorization_logs", id, { status: "approved" }));
  till.hear("authorization_logs", [{ id, status: "approved" }]);
  await openCashRegister(till, "100001");
  expect(await listCloud("authorization_logs")).toHaveLength(2);
  await openCashRegister(till, "100000");
  expect(till.told.at(-1)).toBe("Caja Abierta Exitosamente");
  const [turn] = await listCloud("shifts");
  expect(turn).toMatchObject({
    profileId: "luis",
    profileName: "Luis",
    status: "open",
    baseAmount: 100_000,
    expectedOpeningBase: 120_000,
    baseDifference: -20_000,
    authorizationLogId: id,
  });
  const consumed = { consumedAt: expect.any(String), consumedByShiftId: turn?.id };
  expect((await listCloud("authorization_logs")).find((log) => log.id === id)).toMatchObject(consumed);

  // A device that hasn't heard of it, after the turn was closed with the same amount as before.
  await close(till, "120000");
  const approval = { ...request, id, status: "approved" } as unknown as AuthorizationLog;
  const late = openDevice({ data: { shifts: till.shell.getState().data.shifts, authorizationLogs: [approval] } });
  await openCashRegister(late, "100000");
  expect(late.told).toEqual(["Esta autorización ya se usó. Solicita otra para esta base."]);
  expect(await listCloud("shifts")).toHaveLength(1);
});

test("whoever was allowed to begin with less, and then finds all of it, asks again: the finances had taken the rest out", async () => {
  const till = openDevice();
  const approve = async (base: string) => {
    await openCashRegister(till, base);
    expect(till.told.at(-1)).toBe("Solicitud enviada al administrador para autorizar la base de caja");
    const request = (await listCloud("authorization_logs")).find(({ requestedBase }) => requestedBase === Number(base));
    const id = String(request?.id);
    await cloud((documents) => documents.update("authorization_logs", id, { status: "approved" }));
    till.hear("authorization_logs", [{ ...request, id, status: "approved" }]);
    return request;
  };
  await approve("20000");
  expect(await approve("120000")).toMatchObject({ expectedBase: 120_000, difference: 0, deductionAmount: 0 });
  await openCashRegister(till, "120000");
  expect(await listCloud("shifts")).toMatchObject([{ baseAmount: 120_000, status: "open" }]);
});

const takenHome = { createdAt: "2026-01-10T20:10:00.000Z", type: "profit", direction: "debit", walletId: "cash" };
const newChange = [{ amount: 120_000 }, { amount: 30_000, direction: "credit" }];

test.each([
  { what: "went home with 20,000", finances: [{ amount: 20_000 }], isAsked: false },
  { what: "took it as profit and as capital", finances: [{ amount: 5_000 }, { amount: 15_000 }], isAsked: false },
  { what: "brought change", finances: [{ amount: 9_000, direction: "credit" }], base: 129_000, isAsked: false },
  {
    what: "brought change, and paid the baker from a purse",
    finances: [{ amount: 20_000 }, { amount: 9_000, direction: "credit" }],
    base: 129_000,
    moved: -11_000,
    isAsked: false,
  },
  {
    what: "did nothing, and somebody types too much",
    shifts: [lastClose, { ...lastClose, id: "of-rosa", profileId: "rosa" }],
    finances: [],
    base: 210_000,
    moved: 0,
    isAsked: true,
  },
  { what: "took less", finances: [{ amount: 15_000 }], moved: -15_000, isAsked: true },
  { what: "went home with all of it, and brought 30,000", finances: newChange, base: 30_000, isAsked: false },
  {
    what: "went home with all of it, and brought 30,000 that the cashier keeps",
    finances: newChange,
    base: 0,
    moved: -90_000,
    isAsked: true,
  },
  {
    what: "had taken as much before the count",
    finances: [{ amount: 20_000, createdAt: "2026-01-10T19:00:00.000Z" }],
    moved: 0,
    isAsked: true,
  },
  {
    what: "took it out of another drawer",
    finances: [{ amount: 20_000, shiftId: "of-rosa" }],
    moved: 0,
    isAsked: true,
  },
  {
    what: "took it from the bank",
    finances: [{ amount: 20_000, walletId: "nequi" }],
    moved: 0,
    isAsked: true,
  },
  {
    what: "went home with 20,000 of two drawers",
    shifts: [lastClose, { ...lastClose, id: "of-rosa", profileId: "rosa" }],
    finances: [{ amount: 20_000 }],
    isAsked: false,
  },
])(
  "after a count of 120,000 the owner $what: whoever finds another base has to ask for it: $isAsked",
  async ({ shifts = [lastClose], finances, base = 100_000, moved = base - 120_000, isAsked }) => {
    const storeFinances = finances.map((finance, place) => ({ id: `f${place}`, ...takenHome, ...finance }));
    const till = openDevice({ data: { shifts, storeFinances } });
    expect(planTurnOpening(till.shell.getState(), "")).toMatchObject({ suggestedBase: 120_000, moved });
    await openCashRegister(till, String(base));
    expect(await listCloud("authorization_logs")).toHaveLength(isAsked ? 1 : 0);
    expect(await listCloud("shifts")).toMatchObject(isAsked ? [] : [{ baseAmount: base, baseDifference: 0 }]);
  },
);

test("two devices of one profile have one turn, which closes once and leaves its cash to the next", async () => {
  const [first, second] = [openDevice(), openDevice()];
  await openCashRegister(first, "120000");
  await openCashRegister(second, "120000");
  expect([first.told, second.told]).toEqual([["Caja Abierta Exitosamente"], ["Caja Abierta Exitosamente"]]);
  expect(await listCloud("shifts")).toHaveLength(1);
  const [turn] = await listCloud("shifts");

  const sale = { id: "s", shiftId: turn?.id, paymentMethod: "Efectivo", total: 10_000 };
  const card = { id: "c", shiftId: turn?.id, paymentMethod: "Tarjeta", total: 4_000 };
  first.shell.setState(({ data }) => ({ data: { ...data, storeSales: [sale, card] } }));
  await close(first, "125000");
  await close(second, "130000");
  expect(first.told.at(-1)).toBe("Caja cerrada con descuadre negativo de $ -5.000");
  expect(second.told.at(-1)).toBe("Esta caja ya se cerró con $ 125.000 contados");
  expect(first.sale.getState()).toMatchObject({ dialog: null });
  expect(await listCloud("shifts")).toMatchObject([
    {
      status: "closed",
      expectedCash: 130_000,
      actualCash: 125_000,
      difference: -5_000,
      cashSales: 10_000,
      cardSales: 4_000,
      endTime: expect.any(String),
    },
  ]);

  // One that knows only of the turn before begins no second one beside what came since.
  const late = openDevice();
  await openCashRegister(late, "120000");
  expect(late.told.at(-1)).toContain("ya se abrió y se cerró en otro dispositivo");
  await openCashRegister(late, "125000");
  expect(late.told.at(-1)).toBe("Caja Abierta Exitosamente");
  expect(await listCloud("shifts")).toHaveLength(2);
});

test("two who share a till begin with what the other has counted, and are asked only where that isn't there", async () => {
  const till = openDevice();
  const stand = (selectedProfile: TeamProfile) =>
    till.shell.setState(({ settings }) => ({ settings: { ...settings, selectedProfile } }));
  for (const [profile, found, left] of [
    [rosa, "120000", "93000"],
    [luis, "93000", "96000"],
    [rosa, "96000", "90000"],
  ] as const) {
    stand(profile);
    await openCashRegister(till, found);
    expect(till.told.at(-1)).toBe("Caja Abierta Exitosamente");
    await close(till, left);
  }
  expect(await listCloud("authorization_logs")).toEqual([]);

  stand(luis);
  await openCashRegister(till, "88000");
  const [request] = await listCloud("authorization_logs");
  expect(request).toMatchObject({
    // Older devices of an administrator compare this with what Luis has counted last.
    expectedBase: 96_000,
    requestedBase: 88_000,
    deductionAmount: 2_000,
    description: "Solicitud de apertura con base $\u00a088.000 cuando el cierre anterior dejo $\u00a090.000.",
  });
  till.hear("authorization_logs", [{ ...request, id: String(request?.id), status: "approved" }]);
  await cloud((documents) => documents.update("authorization_logs", String(request?.id), { status: "approved" }));
  await openCashRegister(till, "88000");
  expect(till.told.at(-1)).toBe("Caja Abierta Exitosamente");
});

test("an owner who charges on the phone, beside the one drawer, hides no count: the cashier is asked nothing the next day", async () => {
  const till = openDevice({ data: { shifts: [] } });
  const open = async (selectedProfile: TeamProfile, base: string) => {
    till.shell.setState(({ settings }) => ({ settings: { ...settings, selectedProfile } }));
    const { suggestedBase } = planTurnOpening(till.shell.getState(), "");
    await openCashRegister(till, base);
    return suggestedBase;
  };
  const count = async (selectedProfile: TeamProfile, counted: string) => {
    till.shell.setState(({ settings }) => ({ settings: { ...settings, selectedProfile } }));
    await close(till, counted);
  };
  const owner: TeamProfile = { ...rosa, id: "alma", role: "master" };
  /** The owner leaves 100,000 of all that lies in the drawer. */
  const takeHome = (amount: number) =>
    till.shell.setState(({ data }) => {
      const countedAtMs = Math.max(...data.shifts.map(getClosingMs));
      const taken = {
        ...takenHome,
        id: `home-${countedAtMs}`,
        amount,
        createdAt: new Date(countedAtMs + 1).toISOString(),
      };
      return { data: { ...data, storeFinances: [...data.storeFinances, taken] } };
    });
  for (const [inTheMorning, atNoon, onPhone] of [
    [0, 0, 0],
    [214_000, 95_000, 0],
    [214_000, 95_000, 50_000],
    [214_000, 95_000, 0],
  ] as const) {
    expect(await open(owner, "100000")).toBe(inTheMorning);
    await count(owner, "95000");
    await open(owner, "0");
    expect(await open(luis, "95000")).toBe(atNoon);
    await count(luis, "214000");
    await count(owner, String(onPhone));
    takeHome(114_000 + onPhone);
  }
  expect(new Set(till.told.filter((text) => !text.startsWith("Caja cerrada")))).toEqual(
    new Set(["Caja Abierta Exitosamente"]),
  );
});

test("cash from the owner's phone goes into the till that two share: neither of them is asked the next day", async () => {
  const till = openDevice({ data: { shifts: [] } });
  const owner: TeamProfile = { ...rosa, id: "alma", role: "master" };
  const stand = (selectedProfile: TeamProfile) =>
    till.shell.setState(({ settings }) => ({ settings: { ...settings, selectedProfile } }));
  const work = async (profile: TeamProfile, found: string, left: string) => {
    stand(profile);
    await openCashRegister(till, found);
    expect(till.told.at(-1)).toBe("Caja Abierta Exitosamente");
    await close(till, left);
  };
  stand(owner);
  await openCashRegister(till, "0");
  await work(rosa, "100000", "150000");
  await work(luis, "150000", "200000");
  stand(owner);
  await close(till, "50000");
  await work(rosa, "250000", "260000");
  await work(luis, "260000", "300000");
});

test.each([
  { profile: rosa, found: 70_000, suggested: 70_000, isAsked: false },
  { profile: luis, found: 70_000, suggested: 70_000, isAsked: false },
  { profile: luis, found: 120_000, suggested: 70_000, isAsked: false },
  { profile: luis, found: 60_000, suggested: 70_000, isAsked: true },
  { profile: luis, found: 200_000, suggested: 200_000, isAsked: false, isBesideDrawer: true },
  { profile: luis, found: 70_000, suggested: 200_000, isAsked: true, isBesideDrawer: true },
])(
  "an owner began with nothing, and counted 70,000 on Sunday. On Monday $profile.name finds $found, and has to ask: $isAsked",
  ({ profile, found, suggested, isAsked, isBesideDrawer }) => {
    const times = { startTime: "2026-01-11T08:00:00.000Z", endTime: "2026-01-11T20:00:00.000Z" };
    const sunday = { ...lastClose, ...times, previousTurnId: "before" };
    const ofOwner = {
      ...sunday,
      id: "o",
      profileId: "rosa",
      baseAmount: 0,
      baseDifference: -120_000,
      actualCash: 70_000,
    };
    const ofLuis = { ...sunday, id: "l", baseAmount: 120_000, baseDifference: 0, actualCash: 200_000 };
    const shifts = [lastClose, ofOwner, ...(isBesideDrawer ? [ofLuis] : [])];
    const shell = openDevice({ data: { shifts }, profile }).shell.getState();
    expect(planTurnOpening(shell, "").suggestedBase).toBe(suggested);
    expect(planTurnOpening(shell, String(found)).needsApproval).toBe(isAsked);
  },
);

test("where the cash is handed over before the count, no older count is offered the next day", () => {
  const emptied = { ...lastClose, id: "emptied", baseAmount: 0, actualCash: 0, expectedCash: 80_000 };
  const times = { startTime: "2026-01-11T08:00:00.000Z", endTime: "2026-01-11T20:00:00.000Z" };
  const allowed = { baseDifference: -120_000, authorizationLogId: "a", previousTurnId: "before" };
  const till = openDevice({ data: { shifts: [lastClose, { ...emptied, ...times, ...allowed }] } });
  expect(planTurnOpening(till.shell.getState(), "")).toMatchObject({ suggestedBase: 0 });
});

test("what was paid in advance for a cake, or at first on store credit, is expected in the drawer, and isn't a sale of that turn", async () => {
  const till = openDevice();
  await openCashRegister(till, "120000");
  const charge = (clientMutationId: string, terms: Partial<PosSaleState>) => {
    const cake = { id: "cake", name: "Torta", price: 80_000, cost: 0, quantity: 1, madeToOrder: true };
    till.sale.setState({ cart: [cake], ...terms });
    const attempt = { clientMutationId, orderNumber: clientMutationId, startedAt: "2026-01-11T09:00:00.000Z" };
    const records = buildTransaction(readSaleInCommit(till.sale.getState(), till.shell.getState()), attempt);
    expect(records.sale ?? null).toBeNull();
    expect(records.order).not.toHaveProperty("shiftId");
    return records;
  };
  const { order } = charge("o1", { downPaymentOrderDraft: "30.000" });
  const fiadoDetails = { ...emptyCreditDetails, downPayment: "20.000" };
  const { layaway } = charge("o2", { downPaymentOrderDraft: "", paymentMethod: "Fiado", fiadoDetails });
  const lists = { orders: [{ ...order, id: "o1" }], layaways: [{ ...layaway, id: "o2" }] };
  till.shell.setState(({ data }) => ({ data: { ...data, ...lists } }));
  await close(till, "170000");
  expect(till.told.at(-1)).toBe("Caja cerrada exitosamente");
  const counted = { expectedCash: 170_000, difference: 0, cashSales: 0, cashAdvances: 50_000 };
  expect(await listCloud("shifts")).toMatchObject([counted]);
});

test("a count is held against what other devices sold in its turn and paid out of it, or isn't taken", async () => {
  const till = openDevice();
  await openCashRegister(till, "120000");
  const [turn] = await listCloud("shifts");
  const sale = { id: "s", shiftId: turn?.id, paymentMethod: "Efectivo", total: 10_000 };
  const rent = { id: "f", shiftId: turn?.id, type: "profit", walletId: "cash", amount: 4_000 };
  const readSales = (onRefreshRecords: (collection: string) => Promise<boolean>) =>
    till.shell.setState(({ actions }) => ({ actions: { ...actions, onRefreshRecords } }));

  readSales(async (collection) => collection !== "finances");
  await close(till, "120000");
  expect(till.told.at(-1)).toBe("No fue posible leer las ventas de tus otros dispositivos. Intenta nuevamente.");
  expect(till.sale.getState()).toMatchObject({ dialog: "close-turn", countedCash: "120000" });
  expect(await listCloud("shifts")).toMatchObject([{ status: "open" }]);

  readSales(async () => {
    await Promise.resolve();
    till.shell.setState(({ data }) => ({ data: { ...data, storeSales: [sale], storeFinances: [rent] } }));
    return true;
  });
  await close(till, "120000");
  expect(till.told.at(-1)).toBe("Caja cerrada con descuadre negativo de $ -6.000");
  expect(await listCloud("shifts")).toMatchObject([{ status: "closed", expectedCash: 126_000, difference: -6_000 }]);
});

test("a device that hasn't heard a no says that there is an answer, and can ask again", async () => {
  const [first, second] = [openDevice(), openDevice()];
  await openCashRegister(first, "100000");
  const [request] = await listCloud("authorization_logs");
  await cloud((documents) => documents.update("authorization_logs", String(request?.id), { status: "rejected" }));
  await openCashRegister(second, "100000");
  await openCashRegister(second, "100000");
  expect(second.told).toEqual([
    "Esta solicitud ya tiene respuesta. Revisa la base e intenta nuevamente.",
    "Solicitud enviada al administrador para autorizar la base de caja",
  ]);
  expect((await listCloud("authorization_logs")).map(({ status }) => status)).toEqual(["rejected", "pending"]);
});

test.each<{ who: string; device?: Parameters<typeof openDevice>[0]; base: string; told: string }>([
  { who: "an administrator", device: { profile: { ...luis, role: "master" } }, base: "5", told: "Caja Abierta" },
  { who: "whoever had no turn before", device: { data: { shifts: [] } }, base: "70000", told: "Caja Abierta" },
  { who: "whoever says nothing", device: { data: { shifts: [] } }, base: "", told: "Ingresa una base valida" },
])("$who with the base '$base' hears: $told", async ({ device, base, told }) => {
  const till = openDevice(device);
  await openCashRegister(till, base);
  expect(till.told).toEqual([expect.stringContaining(told)]);
});

test("without a network nothing waits: it is said at once, and nothing is opened or closed later", async () => {
  const till = openDevice();
  vi.stubGlobal("navigator", { ...navigator, onLine: false });
  await openCashRegister(till, "120000");
  await openCashRegister(till, "100000");
  till.hear("shifts", [{ id: "t", storeId: "store", profileId: "luis", status: "open" }]);
  await close(till, "");
  await close(till, "5000");
  till.shell.setState(({ settings }) => ({ settings: { ...settings, isOnline: false } }));
  await close(till, "5000");
  vi.unstubAllGlobals();
  expect(till.told).toEqual([
    ...["Sin conexión a internet.", "Sin conexión a internet.", "Ingresa el efectivo real"],
    ...["Sin conexión a internet.", "No se puede cerrar caja sin conexión"],
  ]);
  expect(till.sale.getState()).toMatchObject({ dialog: "close-turn", countedCash: "5000" });
  expect([...(await listCloud("shifts")), ...(await listCloud("authorization_logs"))]).toEqual([]);
});
