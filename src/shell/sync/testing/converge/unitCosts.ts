import type { InventoryProduct, ProductVariant } from "../../../../goods/model/productRecord";
import { roundStock } from "../../../../goods/stock/availableStock";
import { applyStockLotPricing } from "../../../../goods/stock/stockLotPricing";
import { getStockLotScopes, listCostLayers, type StockLotScope } from "../../../../goods/stock/stockLots";
import { type Good, goods, products } from "../shelf";

interface Lot {
  id: string;
  units: number;
  cost: number;
  /** The lot's own price; missing where its units sell for what the others do. */
  price?: number;
}

/** The units of one kind, as somebody knows them who remembers what each has cost. */
export class KnownUnits {
  /**
   * Units without a lot, which are sold first: those from before there were lots, and those that customers brought
   * back.
   */
  loose: number;
  lots: Lot[] = [];

  constructor(
    stock: number,
    public cost: number,
    public price: number,
  ) {
    this.loose = stock;
  }

  get count(): number {
    return roundStock(this.lots.reduce((units, lot) => units + lot.units, this.loose));
  }

  /** The lot that is being sold. */
  get active(): Lot | undefined {
    return this.loose > 0 ? undefined : this.lots.find(({ units }) => units > 0);
  }

  receive(lot: Lot): void {
    this.lots.push(lot);
    this.settle();
  }

  /** Takes the oldest units, and returns what they have cost. */
  take(units: number): number {
    const fromLoose = Math.min(this.loose, units);
    this.loose = roundStock(this.loose - fromLoose);
    let cost = fromLoose * this.cost;
    let missing = roundStock(units - fromLoose);
    for (const lot of this.lots) {
      const taken = Math.min(lot.units, missing);
      lot.units = roundStock(lot.units - taken);
      missing = roundStock(missing - taken);
      cost += taken * lot.cost;
    }
    this.settle();
    return cost;
  }

  putBack(units: number): void {
    this.loose = roundStock(this.loose + units);
  }

  /** Adds units at the same cost. */
  join(units: number, cost: number): void {
    this.cost = cost;
    this.putBack(units);
  }

  /** Somebody types another price or cost for what is being sold. */
  reprice({ cost = this.cost, price = this.price }: { cost?: number; price?: number }): void {
    const { active } = this;
    for (const lot of this.lots) if (lot === active || lot.price === this.price) lot.price = price;
    if (active) active.cost = cost;
    Object.assign(this, { cost, price });
  }

  /** The lot that is being sold says what the next unit costs. */
  settle(): void {
    const { active } = this;
    if (active) Object.assign(this, { cost: active.cost, price: active.price ?? this.price });
  }

  describe(): string {
    const value = this.lots.reduce((sum, { units, cost }) => sum + units * cost, this.loose * this.cost);
    return describeUnits(this.count, value, this);
  }
}

const describeUnits = (units: number, value: number, next: { cost: number; price: number }) =>
  `${units} for ${Math.round(value)}, the next ${next.cost} and sold for ${next.price}`;

const cheese = { id: "cheese", name: "Queso", storeId: "store", price: 20_000, cost: 12_000, stock: 3.5 };

/** What lies on the shelf, where variants have a cost of their own, and cheese is sold by the kilogram. */
export const costedProducts: InventoryProduct[] = [
  ...products.map((product) => {
    const { cost, price, variants } = applyStockLotPricing(product);
    const own = { hasDifferentCost: true, cost, price };
    const setOwn = (variant: ProductVariant) => (variant.componentStockEnabled ? variant : { ...variant, ...own });
    return { ...product, cost, price, variants: variants?.map(setOwn) };
  }),
  { ...cheese, weightPricingEnabled: true, weightPricingUnit: "kg" },
];

export const costedGoods: readonly Good[] = [...goods, { unit: { productId: "cheese" }, place: "cheese", takes: 1 }];

/** Each place of the shelf by its name, as it is before anybody has done something. */
export function rememberUnits(): Map<string, KnownUnits> {
  return new Map(
    costedProducts.flatMap((product) =>
      listPlaces(product).map(([place, { stock, cost, price }]) => {
        const known = new KnownUnits(stock, cost, price);
        for (const lot of product.stockLots ?? []) {
          const units = Number(lot.remaining);
          known.loose -= units;
          known.lots.push({ id: String(lot.id), units, cost: Number(lot.cost), price: Number(lot.price) });
        }
        return [place, known];
      }),
    ),
  );
}

/** What records say of the same places. */
export function describeRecords(inventory: readonly InventoryProduct[]): Record<string, string> {
  const places = inventory.flatMap((product) =>
    listPlaces(applyStockLotPricing(product)).map(([place, scope]) => {
      const layers = listCostLayers(product.stockLots ?? [], scope);
      const value = layers.reduce((sum, { units, unitCost }) => sum + units * unitCost, 0);
      return [place, describeUnits(scope.stock, value, scope)];
    }),
  );
  return Object.fromEntries(places);
}

/** Dishes have no place of their own: they take from their components, whose cost stands in the dish. */
function listPlaces(product: InventoryProduct): [place: string, scope: StockLotScope][] {
  const { id, componentItems = [], componentRequirements } = product;
  if (componentRequirements) return [];
  if (componentItems.length > 0) {
    return componentItems.map(({ id: itemId = "", name = "", stock }) => [
      `${id}/${itemId}`,
      { variantId: "", name, stock: Number(stock), cost: 0, price: 0 },
    ]);
  }
  return getStockLotScopes(product).map((scope) => [scope.variantId ? `${id}/${scope.variantId}` : id, scope]);
}
