import { expect } from "vitest";
import { sumPrices } from "../../../../core/rules/recordAmounts";
import type { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import { normalizeImportRecord } from "../../../../suppliers/imports/normalizeImport";
import type { Application } from "../buildApplication";
import type { Good } from "../shelf";
import type { KnownUnits } from "./unitCosts";

interface SoldUnits {
  id: string;
  units: number;
  known: KnownUnits;
}

/** Something that somebody does with goods, and what is remembered of all before it. */
export interface CostScene {
  application: Application;
  choose: SeededChoice;
  good: Good;
  known: KnownUnits;
  sales: SoldUnits[];
  /** The id of units that come in. */
  id: string;
}

const drawUnits = (choose: SeededChoice) => 1 + choose.number(4);
const drawAmount = (choose: SeededChoice) => 1_000 * (1 + choose.number(20));
const listUnits = (good: Good, units: number) =>
  isWeighed(good) ? [{ ...good.unit, weight: units }] : Array.from({ length: units }, () => good.unit);

async function sell({ application, choose, good, known, sales }: CostScene): Promise<string> {
  const units = drawUnits(choose) * (isWeighed(good) ? 0.25 : 1);
  const taken = units * good.takes;
  const { price } = known;
  const { sold } = await application.sellAs(listUnits(good, units), {});
  if (!sold) return `can't sell ${units}`;
  const cost = known.take(taken);
  sales.push({ id: sold.id, units: taken, known });
  // A dish says itself what it costs.
  if (isStocked(good)) {
    const sum = (name: "cost" | "price") => sumPrices(sold.items?.map((line) => ({ ...line, price: line[name] })));
    expect([sum("cost"), sum("price")], `${units} ${good.place}`).toEqual([cost, units * price]);
  }
  return `sells ${units}`;
}

async function voidSale({ application, choose, sales }: CostScene): Promise<string> {
  const sale = sales[choose.number(Math.max(1, sales.length))];
  if (!sale || (await application.voidSale(sale.id)) !== "void") return "voids nothing";
  sales.splice(sales.indexOf(sale), 1);
  sale.known.putBack(sale.units);
  return `voids a sale of ${sale.units}`;
}

async function changeSale({ application, choose, good, known, sales }: CostScene): Promise<string> {
  const sale = sales.at(-1);
  const units = drawUnits(choose);
  if (!sale || isWeighed(good)) return "changes no sale";
  const answer = await application.editSale(sale.id, listUnits(good, units));
  if (answer !== "changed") return `changes no sale: ${answer}`;
  const taken = units * good.takes;
  const isSame = sale.known === known;
  const more = isSame ? taken - sale.units : taken;
  if (!isSame) sale.known.putBack(sale.units);
  if (more > 0) known.take(more);
  else known.putBack(-more);
  Object.assign(sale, { units: taken, known });
  return `makes the last sale one of ${units}`;
}

async function receive({ application, choose, good, known, id }: CostScene): Promise<string> {
  const [units, cost, price] = [drawUnits(choose), drawAmount(choose), 2 * drawAmount(choose)];
  const answer = await application.receiveGoods(good.unit, units, price, cost);
  known.receive({ id, units, cost, price });
  return `receives ${units} for ${cost} each: ${answer}`;
}

async function takeBack({ application, choose, good }: CostScene): Promise<string> {
  const [units, cost] = [drawUnits(choose), drawAmount(choose)];
  await application.receiveGoods(good.unit, units, 2 * cost, cost);
  return `receives ${units} for ${cost} each, and undoes it: ${await application.takeBackGoods()}`;
}

async function buy({ application, choose, good, known, id }: CostScene): Promise<string> {
  const [quantity, unitCost] = [drawUnits(choose), drawAmount(choose)];
  const supplier = await application.saveSupplier({ id: "supplier", name: "Dulces del Sur" });
  const items = [{ ...good.unit, quantity, unitCost }];
  await application.createSupplierPurchase({ supplierId: supplier.id, items, paymentStatus: "credit" });
  // Units that cost the same as all others aren't kept apart from them.
  const isLike = known.lots.length === 0 && (known.count === 0 || known.cost === unitCost);
  if (isLike && !good.unit.variantId) known.join(quantity, unitCost);
  else known.receive({ id, units: quantity, cost: unitCost });
  return `buys ${quantity} for ${unitCost} each`;
}

async function bringIn({ application, choose, good, known, id }: CostScene): Promise<string> {
  const [quantity, dollars] = [drawUnits(choose), 1 + choose.number(9)];
  const { productId, variantId } = good.unit;
  const record = normalizeImportRecord({
    id,
    storeId: "store",
    name: id,
    exchangeRate: { effectiveRate: 4_000, manualOverride: true },
    items: [{ id: "line", name: "x", quantity, unitPriceUsd: dollars, salePriceCop: 20_000 }],
  });
  await application.saveImport(record);
  const items = [
    {
      itemId: "line",
      action: "link_existing",
      receivedQuantity: quantity,
      linkedInventoryProductId: productId,
      linkedVariantId: variantId,
    },
  ];
  await application.enterReceipt(record, { id: `${id}-receipt`, items }, { transfer: { mode: "receipt" } });
  const cost = dollars * 4_000;
  if (choose.number(3) > 0) {
    known.receive({ id, units: quantity, cost });
    return `imports ${quantity} for ${cost} each`;
  }
  await application.reverseReceipt(record, `${id}-receipt`);
  return `imports ${quantity} for ${cost} each, and reverses it`;
}

async function raise({ application, choose, good, known, id }: CostScene): Promise<string> {
  const [units, cost, price] = [drawUnits(choose), drawAmount(choose), 2 * drawAmount(choose)];
  await application.editProduct(good.unit, units, price, cost);
  known.receive({ id, units, cost, price });
  return `adds ${units} for ${cost} each in the product's form`;
}

async function reprice({ application, choose, good, known }: CostScene): Promise<string> {
  const [cost, price] = [drawAmount(choose), 2 * drawAmount(choose)];
  await application.editProduct(good.unit, 0, price, cost);
  known.reprice({ cost, price });
  return `corrects the cost to ${cost}`;
}

async function count({ application, choose, good, known }: CostScene): Promise<string> {
  const found = Math.max(0, known.count + choose.number(5) - 2);
  const difference = found - known.count;
  application.countShelf(good.unit.productId, found);
  await application.closeCount();
  if (difference > 0) known.putBack(difference);
  else known.take(-difference);
  return `counts ${found}`;
}

async function correctLot({ application, choose, good, known }: CostScene): Promise<string> {
  const last = known.lots.findLast(({ units }) => units > 0);
  const values = { more: choose.number(3), cost: drawAmount(choose), price: 2 * drawAmount(choose) };
  const isThere = await application.changeLastLot(good.unit, values);
  expect(isThere).toBe(last !== undefined);
  if (!last) return "corrects no lot";
  Object.assign(last, { units: last.units + values.more, cost: values.cost, price: values.price });
  known.settle();
  return `corrects the last lot to ${values.cost}, with ${values.more} more`;
}

async function deleteLot({ application, good, known }: CostScene): Promise<string> {
  const last = known.lots.findLast(({ units }) => units > 0);
  const isThere = await application.changeLastLot(good.unit, "delete");
  expect(isThere).toBe(last !== undefined);
  if (!last) return "deletes no lot";
  known.lots = known.lots.filter((lot) => lot !== last);
  known.settle();
  return "deletes the last lot";
}

async function deleteAndUndo({ application, good }: CostScene): Promise<string> {
  await application.deleteRecord("inventory", good.unit.productId);
  return `deletes the product, and undoes it: ${await application.undoDeletion()}`;
}

const isWeighed = ({ unit }: Good) => unit.productId === "cheese";
const isCoded = ({ unit }: Good) => unit.code !== undefined;
/** Components have no cost of their own. */
const isStocked = (good: Good) => !good.place.startsWith("kitchen");

/** What somebody does, how often in comparison, and with which goods it can be done. */
export const costDeeds: {
  weight: number;
  act: (scene: CostScene) => Promise<string>;
  canBe?: (good: Good) => boolean;
}[] = [
  { weight: 6, act: sell },
  { weight: 2, act: voidSale },
  { weight: 1, act: changeSale },
  { weight: 3, act: receive, canBe: isStocked },
  { weight: 1, act: takeBack, canBe: isStocked },
  { weight: 2, act: buy, canBe: (good) => isStocked(good) && !isCoded(good) },
  { weight: 3, act: bringIn, canBe: (good) => isStocked(good) && !isCoded(good) && !isWeighed(good) },
  { weight: 3, act: raise, canBe: isStocked },
  { weight: 1, act: reprice, canBe: isStocked },
  { weight: 1, act: count, canBe: (good) => isStocked(good) && !isCoded(good) && !good.unit.variantId },
  { weight: 1, act: correctLot, canBe: isStocked },
  // Units under codes stay when their lot is deleted.
  { weight: 1, act: deleteLot, canBe: (good) => isStocked(good) && !isCoded(good) },
  { weight: 1, act: deleteAndUndo, canBe: isStocked },
];
