import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import type { Application } from "../buildApplication";
import { buildApplication, type StartApplication } from "../buildApplication";
import type { Unit } from "../counter";
import { sent } from "../month/stories/wishes";
import { openForSeed } from "./openForSeed";

/** `SEEDS=4,5,6 npx vitest run codedUnits` plays other seeds. */
const { SEEDS = "1,2,5131" } = process.env;
const STEPS = 16;
const LIMIT_MS = 240_000;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

const createdAt = "2026-01-05T08:00:00.000Z";
const common = { storeId: "store", createdAt, updatedAt: createdAt, price: 500_000, cost: 300_000 };
const listCodes = (model: string) => [1, 2, 3, 4].map((number) => `${model}-${number}`);
const countCodes = (model: string) =>
  listCodes(model).map((code) => ({ code, quantity: 1, active: true, createdAt, updatedAt: createdAt }));

const phones: InventoryProduct[] = [
  { ...common, id: "plain", name: "Celular", stock: 4, barcodes: countCodes("plain") },
  {
    ...common,
    id: "pro",
    name: "Celular Pro",
    stock: 8,
    variants: ["black", "blue"].map((id) => ({ id, name: id, stock: 4, barcodes: countCodes(id) })),
  },
];

type Phone = Required<Pick<Unit, "productId" | "code">> & Pick<Unit, "variantId">;

interface Sold {
  saleId: string;
  /** The order that brings the phone to its buyer; empty for a phone that was taken along. */
  orderId: string;
  phone: Phone;
}

const listHolders = (products: readonly InventoryProduct[]) =>
  products.flatMap((product) => [product, ...(product.variants ?? [])]);

const listCounted = (products: readonly InventoryProduct[]) =>
  listHolders(products).flatMap(({ barcodes = [] }) =>
    barcodes.flatMap(({ code, quantity }) => Array(quantity).fill(code)),
  );

test.each(SEEDS.split(",").map(Number))(
  "each phone with a code of its own is on the shelf or sold, whoever sold, exchanged or bought it back: seed %i",
  async (seed) => {
    const { lab, diary, choose } = await openForSeed(startApplication, seed, phones);
    const shelf: Phone[] = [
      ...listCodes("plain").map((code) => ({ productId: "plain", code })),
      ...["black", "blue"].flatMap((variantId) =>
        listCodes(variantId).map((code) => ({ productId: "pro", variantId, code })),
      ),
    ];
    const sold: Sold[] = [];
    /**
     * Phones that were bought back since the devices met, and the device that did so. The cloud would take another
     * phone for one that it counts as sold.
     */
    const boughtBack = new Map<Phone, Application>();
    /** Picks a phone that this device knows to be there. */
    const pick = (application: Application) => {
      const known = listCounted(application.getLists().inventory as InventoryProduct[]);
      const isKnown = (phone: Phone) =>
        known.includes(phone.code) && (boughtBack.get(phone) ?? application) === application;
      return choose.of(shelf.filter(isKnown));
    };
    const move = (phone: Phone, isSold: boolean) => {
      if (isSold) shelf.splice(shelf.indexOf(phone), 1);
      else shelf.push(phone);
    };

    const deeds: Record<string, (application: Application) => Promise<unknown>> = {
      async sell(application) {
        const phone = pick(application);
        const charged = await application.sellAs([phone], choose.of([{}, sent("7000")]));
        move(phone, true);
        sold.push({ saleId: charged.sold?.id ?? "", orderId: "", phone });
        return phone.code;
      },
      async "send to be paid at the door"(application) {
        const phone = pick(application);
        const { ordered } = await application.sellAs([phone], { ...sent("7000"), paymentMethod: "Contra entrega" });
        await application.synchronise();
        const orderId = ordered?.id ?? "";
        const answer = await application.takeStep(orderId, "send");
        move(phone, true);
        sold.push({ saleId: "", orderId, phone });
        return [phone.code, answer];
      },
      async "take back"(application) {
        const [last] = sold;
        if (!last) return "nothing";
        const { saleId, orderId, phone } = last;
        const answer = await (saleId ? application.voidSale(saleId) : application.takeStep(orderId, "cancel"));
        if (answer !== "void" && !answer.includes("anulado")) return [phone.code, answer];
        sold.shift();
        move(phone, false);
        return phone.code;
      },
      async exchange(application) {
        const last = sold.findLast(({ saleId }) => saleId);
        if (!last) return "nothing";
        const other = pick(application);
        const answer = await application.editSale(last.saleId, [other]);
        if (answer === "changed") {
          move(other, true);
          move(last.phone, false);
          last.phone = other;
        }
        return [other.code, answer];
      },
      async "buy back"(application) {
        const last = sold.shift();
        if (!last) return "nothing";
        const answer = await application.receiveGoods(last.phone, 1, common.price, common.cost);
        move(last.phone, false);
        boughtBack.set(last.phone, application);
        return [last.phone.code, answer];
      },
    };

    for (let step = 1; step <= STEPS; step++) {
      const { name, application } = choose.of(lab.devices);
      const [what, act] = choose.of(Object.entries(deeds));
      diary.push(`${name}: ${what} ${await act(application)}`);
      if (choose.number(2) > 0) continue;
      await lab.meet();
      boughtBack.clear();
    }
    await lab.meet();
    const inventory = (await lab.readCloud("inventory")) as unknown as InventoryProduct[];
    expect(listCounted(inventory).sort()).toEqual(shelf.map(({ code }) => code).sort());
    const count = (id: string) =>
      shelf.filter(({ productId, variantId }) => [productId, variantId].includes(id)).length;
    for (const { id = "", stock } of listHolders(inventory)) expect({ id, stock }).toEqual({ id, stock: count(id) });
    for (const { application } of lab.devices) expect(await application.listWaiting()).toEqual([]);
  },
  LIMIT_MS,
);
