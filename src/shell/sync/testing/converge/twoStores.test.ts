import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import { UNDO_MS } from "../../../../local-first/deleteWithUndo";
import { buildApplication, type StartApplication } from "../buildApplication";
import type { Device } from "../device";
import { monthGoods } from "../month/goods";
import { type Balance, type Change, changes } from "./changes";
import { openForSeed } from "./openForSeed";

/** `SEEDS=4,5,6 npx vitest run twoStores` plays other seeds. */
const { SEEDS = "1,2" } = process.env;
const STEPS = 16;
const LIMIT_MS = 240_000;
const STORES = ["store", "north"];
/** A change can wait for the one before it. */
const PASSES = [1, 2, 3, 4];

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

const known = Object.entries<Change>(changes).filter(([, { adds }]) => adds);
/** What a sale adds whose void is refused, since the cloud doesn't have the sale yet. */
const REFUSED_VOID = { cash: 24_000, coffee: -2 };

async function open({ application }: Device, storeId: string): Promise<void> {
  await application.openStore(storeId);
  await application.openAsOwner();
}

/** Sends what waits in both stores, whichever is open. */
async function sendAll({ application }: Device): Promise<void> {
  for (const _ of PASSES) for (const storeId of STORES) await application.synchronise(storeId);
  await application.finishDeletions();
}

test.each(SEEDS.split(",").map(Number))(
  "each of two stores has its own money and goods, wherever people go meanwhile: seed %i",
  async (seed) => {
    const { lab, diary, choose } = await openForSeed(startApplication, seed, monthGoods);
    await lab.edit((account) => {
      account.set("stores", "north", { id: "north", name: "Norte", cashierMode: true });
      account.set("inventory", "tea", {
        id: "tea",
        storeId: "north",
        name: "Té",
        price: 7_000,
        cost: 4_000,
        stock: 90,
      });
    });
    const expected: Balance = { cash: 0, coffee: 200, lamp: 50 };
    let soldInNorth = 0;
    for (const device of lab.devices) {
      await open(device, "north");
      await device.application.loadLists();
    }

    for (let step = 1; step <= STEPS; step++) {
      const device = choose.of(lab.devices);
      if (choose.number(3) === 0) device.setOnline(!device.isOnline);
      if (choose.number(3) === 0 && device.isOnline) await sendAll(device);
      await open(device, "store");
      const [what, { adds = {}, prepare, make }] = choose.of(known);
      const id = (await prepare?.(device.application)) ?? "";
      const making = make(device.application, id);
      // The next customer waits in the other store.
      if (choose.number(2) === 0) await open(device, "north");
      const added: Partial<Balance> = (await making) === "refused" ? REFUSED_VOID : adds;
      for (const name of ["cash", "coffee", "lamp"] as const) expected[name] += added[name] ?? 0;
      diary.push(`${device.name}${device.isOnline ? "" : ", without a network"}: ${what} ${JSON.stringify(added)}`);
      await open(device, "north");
      await device.application.sellAs([{ productId: "tea" }], {});
      soldInNorth++;
      await lab.clock.jump(UNDO_MS);
    }

    for (const device of lab.devices) device.setOnline(true);
    for (const device of [...lab.devices, lab.a]) await sendAll(device);
    const inventory = await lab.readCloud("inventory");
    const count = (id: string) => inventory.find((row) => row.id === id)?.stock;
    expect({ coffee: count("coffee"), lamp: count("lamp"), tea: count("tea") }).toEqual({
      coffee: expected.coffee,
      lamp: expected.lamp,
      tea: 90 - soldInNorth,
    });
    const cash = { store: expected.cash, north: soldInNorth * 7_000 };
    for (const device of lab.devices) {
      for (const storeId of ["store", "north"] as const) {
        await open(device, storeId);
        await lab.readAll([device]);
        const money = device.application.readMoney();
        expect({ cash: money.cash, difference: money.difference }, `${device.name}, ${storeId}`).toEqual({
          cash: cash[storeId],
          difference: 0,
        });
        expect(await device.application.listWaiting(), `${device.name}, ${storeId}`).toEqual([]);
      }
    }
  },
  LIMIT_MS,
);
