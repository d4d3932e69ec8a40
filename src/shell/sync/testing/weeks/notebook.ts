import { sum } from "../../../../core/rules/rounding";
import type { Person, Unit } from "../counter";
import type { Device } from "../device";
import { countStock } from "../shelf";

export interface Good {
  unit: Unit;
  price: number;
  cost: number;
  /** How much the unit takes out of each place of the shelf. */
  takes: Readonly<Record<string, number>>;
}

/** A payment into one of the store's accounts, which have the names of the finances. */
export interface Payment {
  account: string;
  amount: number;
  /** The person who took the money. */
  by: Person;
}

/** What somebody has bought or ordered, and what they have paid for it by now. */
export interface Deal {
  /** The id of the sale or of the credit; that of the order where nothing is sold yet. */
  id: string;
  orderId: string;
  kind: "sale" | "credit" | "work";
  goods: readonly Good[];
  /** What is paid for bringing the goods, beside their price: the courier gets it. */
  way?: number;
  payments: Payment[];
  day: number;
}

export const getTotal = (goods: readonly Good[]) => sum(goods.map(({ price }) => price));
export const getCost = (goods: readonly Good[]) => sum(goods.map(({ cost }) => cost));
export const getPaid = ({ payments }: Pick<Deal, "payments">) => sum(payments.map(({ amount }) => amount));
/** Returns true when this person took the cash for a deal. */
export const isCashOf = (person: Person, { payments }: Deal) =>
  payments.every(({ account, by }) => account !== "cash" || by === person);
export const getRest = (deal: Deal) => getTotal(deal.goods) + (deal.way ?? 0) - getPaid(deal);

/** The difference that doesn't count: weights add up to some billionths more, or less. */
const DUST = 0.001;

/** What really happened in the shop: who handed over which money, what lies on the shelf, and who owes what. */
export class Notebook {
  readonly deals: Deal[] = [];
  /** The cash before each person who works at a till, also while they are at home. */
  readonly drawers: Partial<Record<Person, number>> = {};
  /** What the store owes its suppliers, by the ids of the debts. */
  readonly payables: Record<string, number> = {};
  private readonly money: Record<string, number> = {};
  private readonly shelf: Record<string, number> = {};

  /** `accounts` are those that are compared. */
  constructor(private readonly accounts: readonly string[]) {}

  pay(deal: Deal, payment: Payment): void {
    deal.payments.push(payment);
    this.handOver(payment);
  }

  /** Puts the goods on the shelf again, and gives the money back as it had come, out of this person's drawer. */
  takeBack(deal: Deal, by: Person): void {
    for (const { account, amount } of deal.payments) this.handOver({ account, amount: -amount, by });
    this.deals.splice(this.deals.indexOf(deal), 1);
  }

  /** Notes money that comes or goes without a deal, such as `{ cash: -20_000, profit: -20_000 }`. */
  moveMoney(amounts: Readonly<Record<string, number>>, by?: Person): void {
    for (const [account, amount] of Object.entries(amounts)) this.money[account] = (this.money[account] ?? 0) + amount;
    if (by) this.handOver({ account: "cash", amount: amounts.cash ?? 0, by });
  }

  /** Notes units that come in, or are gone. */
  moveGoods(place: string, quantity: number, unitCost = 0): void {
    this.shelf[place] = (this.shelf[place] ?? 0) + quantity;
    this.moveMoney({ stock: quantity * unitCost });
  }

  private handOver({ account, amount, by }: Payment): void {
    if (account === "cash") this.drawers[by] = (this.drawers[by] ?? 0) + amount;
  }

  /** Adds up the money. What is earned counts once all of it is paid: until then it belongs to the capital. */
  countMoney(): Record<string, number> {
    const money = { ...this.money };
    const add = (account: string, amount: number) => {
      money[account] = (money[account] ?? 0) + amount;
    };
    for (const deal of this.deals) {
      for (const { account, amount } of deal.payments) add(account, amount);
      const isPaid = getRest(deal) < DUST;
      const earned = isPaid ? getTotal(deal.goods) - getCost(deal.goods) : 0;
      const forCouriers = isPaid ? (deal.way ?? 0) : 0;
      add("profit", earned);
      add("forCouriers", forCouriers);
      add("capital", getPaid(deal) - earned - forCouriers);
      add("stock", -getCost(deal.goods.filter(({ takes }) => Object.keys(takes).length > 0)));
    }
    return money;
  }

  countShelf(): Record<string, number> {
    const shelf = { ...this.shelf };
    for (const { takes } of this.deals.flatMap(({ goods }) => goods)) {
      for (const [place, quantity] of Object.entries(takes)) shelf[place] = (shelf[place] ?? 0) - quantity;
    }
    return shelf;
  }

  /** Lists what a device shows otherwise than it is, in a few words each. */
  findDifferences({ name, application }: Device): string[] {
    const differences: string[] = [];
    const compare = (what: string, shown: unknown, real: number) => {
      // A figure that isn't shown at all differs, too.
      if (!(Math.abs(Number(shown ?? Number.NaN) - real) < DUST))
        differences.push(`${what} is ${round(real)}, and ${name} shows ${shown}`);
    };
    const lists = application.getLists();
    const expected = application.countDrawers();
    for (const { id, profileId, status } of lists.shifts) {
      const person = profileId as Person;
      if (status === "open") compare(`the cash in ${person}'s drawer`, expected[id], this.drawers[person] ?? 0);
    }
    const [shown, money] = [application.readMoney(), this.countMoney()];
    for (const account of this.accounts) compare(`"${account}"`, shown[account], money[account] ?? 0);
    const stock = countStock(lists.inventory);
    for (const [place, quantity] of Object.entries(this.countShelf()))
      compare(`the stock of ${place}`, stock[place], quantity);
    for (const deal of this.deals.filter(({ kind }) => kind === "credit")) {
      const credit = lists.layaways.find(({ id }) => id === deal.id);
      compare(`what is owed for ${deal.id}`, credit?.remainingBalance, getRest(deal));
    }
    for (const [payableId, amount] of Object.entries(this.payables)) {
      const payable = lists.supplier_payables.find(({ id }) => id === payableId);
      compare(`the debt ${payableId}`, payable?.balance, amount);
    }
    return differences;
  }
}

const round = (amount: number) => Math.round(amount * 1000) / 1000;
