import type { Decision } from "../../../admin/approvals/decisions";
import type { LayawayPayment } from "../../../customers/credit/layawayPayments";
import type { CashChange } from "../../../sales/records/cashChanges";
import { countStock, type Good, products } from "./shelf";
import type { StoreLists } from "./storeLists";

export interface Sale {
  id: string;
  goods: readonly Good[];
  isVoid: boolean;
  /** Somebody voided it, and nobody knows whether the cloud has heard of that. */
  isVoidUnclear?: boolean;
  /** What it is to become, while nobody knows whether the cloud has heard of that. */
  change?: { deviceName: string; goods: readonly Good[] };
  /** What is still owed of it, where it was sold on credit. */
  debt?: number;
  /** A cashier wants it gone: what the administrators were asked, if they were. */
  deletion?: { requestId: string; isAsked: boolean };
}

export interface Delivery {
  id: string;
  good: Good;
  quantity: number;
  /** When it came, where nobody but the owner knows of it. */
  cameAt?: string;
  /** The cloud has said that it has it. */
  isRecorded: boolean;
}

export interface Deletion {
  productId: string;
  /** The cloud has said that it is gone. */
  isRecorded: boolean;
}

/** What really happened in the store, noted by hand: the measure for all devices. */
export class Notebook {
  readonly sales: Sale[] = [];
  readonly deliveries: Delivery[] = [];
  readonly deletions: Deletion[] = [];
  /** What lies in which place and never came in, as somebody counted there. */
  readonly found = new Map<string, number>();
  /** How often a till took a sale under another day. */
  datedSales = 0;
  /** What the administrators have agreed on, by the requests' ids. */
  readonly decisions = new Map<string, Decision>();
  /** What of it the cloud has done, and said so. */
  readonly carriedOut = new Set<string>();

  /** By somebody at a till, or because the administrators agreed to delete it. */
  private isVoid({ isVoid, deletion }: Sale): boolean {
    return isVoid || this.decisions.get(deletion?.requestId ?? "") === "approved";
  }

  /** Whether nobody can say yet what has left this place, or come there. */
  isUnclear(place: string): boolean {
    const isDecisionOpen = (requestId = "") =>
      this.decisions.get(requestId) === "approved" && !this.carriedOut.has(requestId);
    const deliveries = this.deliveries.filter(({ isRecorded }) => !isRecorded);
    const sales = this.sales.filter(
      ({ isVoidUnclear, change, deletion }) => isVoidUnclear || change || isDecisionOpen(deletion?.requestId),
    );
    const moving = sales.flatMap(({ goods, change }) => [...goods, ...(change?.goods ?? [])]);
    return [...deliveries.map(({ good }) => good), ...moving].some((good) => good.place === place);
  }

  /**
   * Tills can believe in units that aren't there. Where somebody has counted, or taken back what came in, nobody hands over
   * more than there are.
   */
  lacks(wanted: readonly Good[]): boolean {
    const takenBack = this.deliveries.filter(({ quantity }) => quantity === 0);
    const lookedAt = new Set([...this.found.keys(), ...takenBack.map(({ good }) => good.place)]);
    return this.hasTooFew(wanted.filter(({ place }) => lookedAt.has(place)));
  }

  hasTooFew(wanted: readonly Good[]): boolean {
    const { stock } = this.describe();
    for (const { place, takes } of wanted) stock[place] = (stock[place] ?? 0) - takes;
    return wanted.some(({ place }) => (stock[place] ?? 0) < 0);
  }

  describe(): Books {
    const stock = countStock(products);
    const put = ({ place, takes }: Good, quantity: number) => {
      stock[place] = (stock[place] ?? 0) + takes * quantity;
    };
    for (const { good, quantity } of this.deliveries) put(good, quantity);
    for (const [place, units] of this.found) stock[place] = (stock[place] ?? 0) + units;
    for (const sale of this.sales) for (const good of this.isVoid(sale) ? [] : sale.goods) put(good, -1);
    for (const { productId } of this.deletions) delete stock[productId];
    const sales = this.sales.map((sale) => [sale.id, sale.debt ?? (this.isVoid(sale) ? "void" : "sold")]);
    return { stock, sales: Object.fromEntries(sales) };
  }
}

interface Books {
  stock: Record<string, number | undefined>;
  /** What became of each, or what is still owed. */
  sales: Record<string, string | number>;
}

/** The same, as a device or the cloud has it. */
export function readBooks({ inventory, sales, layaways }: StoreLists): Books {
  const sold = Object.values(sales).map(({ id, status }) => [id, status === "canceled" ? "void" : "sold"]);
  const owed = Object.values(layaways).map(({ id, remainingBalance }) => [id, remainingBalance]);
  return { stock: countStock(Object.values(inventory)), sales: Object.fromEntries([...sold, ...owed]) };
}

/**
 * What lies in each turn's drawer, where all is paid in cash. What is changed or voided later is settled in the turn that the
 * sale names then, or else by whoever sold it.
 */
export function countDrawers({ shifts, sales, layaways }: StoreLists): Record<string, number> {
  const turns = Object.values(shifts);
  const drawers = Object.fromEntries(turns.map(({ id, baseAmount }) => [id, Number(baseAmount)]));
  const put = (turnId: unknown, amount: unknown) => {
    const id = String(turnId);
    if (id in drawers) drawers[id] = (drawers[id] ?? 0) + Number(amount);
  };
  const findTurn = (person: unknown, time: unknown) =>
    turns.find(
      ({ profileId, startTime, endTime = "9" }) =>
        profileId === person && String(time) >= String(startTime) && String(time) <= String(endTime),
    )?.id;
  for (const { shiftId, total, status, canceledAt, canceledShiftId, cashChanges = [] } of Object.values(sales)) {
    const seller = shifts[String(shiftId)]?.profileId;
    put(shiftId, total);
    for (const { amount, changedAt, shiftId: giverId } of cashChanges as CashChange[]) {
      put(shiftId, -amount);
      put(giverId ?? findTurn(seller, changedAt), amount);
    }
    if (status === "canceled") put(canceledShiftId ?? findTurn(seller, canceledAt), -Number(total));
  }
  for (const { payments } of Object.values(layaways)) {
    for (const { shiftId, amount } of payments as LayawayPayment[]) put(shiftId, amount);
  }
  return drawers;
}
