import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { type Application, buildApplication, type StartApplication } from "../buildApplication";
import { monthGoods } from "../month/goods";
import { coffee, sent } from "../month/stories/wishes";
import { Lab } from "./lab";

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

/** A busy machine takes its time. */
const LIMIT_MS = 240_000;

interface Known {
  /** The id of a sale of two coffees. */
  sale: string;
  /** The id of an order for another coffee, which is paid before it is sent. */
  order: string;
}

interface Move {
  what: string;
  make(application: Application, known: Known): Promise<unknown>;
  isOffline?: boolean;
  left: number;
}

const sellOne = (application: Application) => application.sellAs([coffee], {});

test.each<Move>([
  { what: "a sale", make: sellOne, left: 196 },
  { what: "a sale without a network", make: sellOne, isOffline: true, left: 196 },
  { what: "a void", make: (application, { sale }) => application.voidSale(sale), left: 199 },
  { what: "an order called off", make: (application, { order }) => application.takeStep(order, "cancel"), left: 198 },
])(
  "where two devices have the shelf back from a backup, $what on one counts after the other has sent the product",
  async ({ make, isOffline, left }) => {
    const lab = await Lab.open(startApplication, monthGoods);
    onTestFinished(() => lab.close());
    const [a, b] = [lab.a.application, lab.b.application];
    await a.changeTurn("alma", "50000");
    const sale = (await a.sellAs([coffee, coffee], {})).sold?.id ?? "";
    const order = (await a.sellAs([coffee], sent("6000"))).ordered?.id ?? "";
    await lab.meet();
    const backup = await a.makeBackup();
    await b.formatStore();
    await lab.meet();
    await lab.readAll();
    for (const application of [a, b]) await application.mergeBackup(backup);

    lab.b.setOnline(!isOffline);
    await make(b, { sale, order });
    await lab.meet();
    await a.changeProduct("coffee", () => ({ name: "Café Molido" }));
    await lab.meet();
    await lab.readAll();
    const findStock = (products: readonly { id: string; stock?: unknown }[]) =>
      products.find(({ id }) => id === coffee.productId)?.stock;
    expect(findStock(await lab.readCloud("inventory"))).toBe(left);
    for (const { getLists, listWaiting } of [a, b]) {
      expect(await listWaiting()).toEqual([]);
      expect(findStock(getLists().inventory)).toBe(left);
    }
  },
  LIMIT_MS,
);
