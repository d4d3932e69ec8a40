import type { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { toIsoDateText } from "../../../../ui/controls/calendarDates";
import type { Lab } from "../converge/lab";
import type { Unit } from "../counter";
import { byTransfer, onCredit } from "./stories/wishes";

const common = { storeId: "store", createdAt: "2026-01-05T08:00:00.000Z", updatedAt: "2026-01-05T08:00:00.000Z" };
const sizes = [
  { id: "8", name: "8", stock: 99 },
  { id: "16", name: "16", stock: 99, hasDifferentCost: true, price: 36_000, cost: 21_000 },
];
export const tailorsGoods: InventoryProduct[] = [
  { ...common, id: "shirt", name: "Camisa", price: 30_000, cost: 18_000, variants: sizes },
  // A few gowns are ready. The others are made once somebody has ordered them.
  { ...common, id: "gown", name: "Toga", price: 50_000, cost: 22_000, stock: 3, madeToOrder: true },
];

interface Good {
  unit: Unit;
  price: number;
  cost: number;
}
const small: Good = { unit: { productId: "shirt", variantId: "8" }, price: 30_000, cost: 18_000 };
const large: Good = { unit: { productId: "shirt", variantId: "16" }, price: 36_000, cost: 21_000 };
const gown: Good = { unit: { productId: "gown" }, price: 50_000, cost: 22_000 };

type Account = "cash" | "nequi";
interface Payment {
  account: Account;
  amount: number;
}

/** What somebody has bought or ordered, as it stands in the tailor's own book. */
interface Deal {
  id: string;
  /** The order that shows the deal; empty for what was taken along and paid. */
  orderId: string;
  goods: readonly Good[];
  total: number;
  payments: Payment[];
  /** The month in which the deal was paid off, such as "2027-03"; empty before. */
  month: string;
  gownsFromShelf: number;
}

const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);
const getTotal = (goods: readonly Good[]) => sum(goods.map(({ price }) => price));
const getRest = ({ total, payments }: Deal) => total - sum(payments.map(({ amount }) => amount));
const toUnits = (goods: readonly Good[]) => goods.map(({ unit }) => unit);
const getMonth = () => toIsoDateText(new Date()).slice(0, 7);

/** A tailor who sells, lends, takes orders, exchanges sizes, and changes their mind, with a book of their own. */
export class Tailor {
  private readonly sales: Deal[] = [];
  private readonly credits: Deal[] = [];
  private readonly works: Deal[] = [];
  private readonly shelf = { small: 99, gowns: 3 };
  /** How many of the large size there are; undefined while the shop doesn't have that size. */
  private larges: number | undefined = 99;

  constructor(
    private readonly lab: Lab,
    private readonly choose: SeededChoice,
    private readonly say: (text: string) => void,
  ) {}

  private get application() {
    return this.lab.a.application;
  }

  /** Does one of the things that are possible now. */
  async doSomething(): Promise<void> {
    const { sales, credits, works } = this;
    const paidInPart = credits.filter(({ payments }) => payments.length > 0);
    const owed = credits.filter((deal) => getRest(deal) > 0);
    const unpaid = works.filter((deal) => getRest(deal) > 0);
    const deeds = [
      () => this.sell(),
      () => this.lend(),
      () => this.takeOrder(),
      () => this.changeSizes(),
      ...(sales.length > 0 ? [() => this.exchange(this.choose.of(sales)), () => this.void(this.choose.of(sales))] : []),
      ...(credits.length > 0 ? [() => this.changeCredit(this.choose.of(credits))] : []),
      ...(owed.length > 0 ? [() => this.collect(this.choose.of(owed))] : []),
      ...(paidInPart.length > 0 ? [() => this.takeBackPayment(this.choose.of(paidInPart))] : []),
      ...(unpaid.length > 0 ? [() => this.finish(this.choose.of(unpaid))] : []),
      ...(credits.length > 0 ? [() => this.callOff(credits, this.choose.of(credits))] : []),
      ...(works.length > 0 ? [() => this.callOff(works, this.choose.of(works))] : []),
    ];
    await this.choose.of(deeds)();
  }

  private drawGoods(): Good[] {
    const offer = this.larges === undefined ? [small, gown] : [small, large, gown];
    return Array.from({ length: 1 + this.choose.number(3) }, () => this.choose.of(offer));
  }

  private drawAccount() {
    const account = this.choose.of(["cash", "nequi"] as const);
    const chosen = account === "nequi" ? byTransfer(account) : { paymentMethod: "Efectivo", financeWalletId: "" };
    return { account, chosen };
  }

  private async sell(): Promise<void> {
    const goods = this.drawGoods();
    const { account, chosen } = this.drawAccount();
    const { sold, ordered, notice } = await this.application.sellAs(toUnits(goods), chosen);
    this.say(`sells for ${getTotal(goods)}: ${notice}`);
    const payments = [{ account, amount: getTotal(goods) }];
    this.note(this.sales, { id: sold?.id, orderId: ordered?.id, goods, payments, month: getMonth() });
  }

  private async lend(): Promise<void> {
    const goods = this.drawGoods();
    const { sold, ordered, notice } = await this.application.sellAs(toUnits(goods), onCredit("5000"));
    this.say(`lends for ${getTotal(goods)}: ${notice}`);
    const payments = [{ account: "cash", amount: 5_000 } as const];
    this.note(this.credits, { id: sold?.id, orderId: ordered?.id, goods, payments });
  }

  private async takeOrder(): Promise<void> {
    const goods = [gown, ...this.drawGoods()];
    const { account, chosen } = this.drawAccount();
    const advance = { ...chosen, downPaymentOrderDraft: "20000" };
    const { ordered, notice } = await this.application.sellAs(toUnits(goods), advance);
    this.say(`takes an order for ${getTotal(goods)}: ${notice}`);
    const payments = [{ account, amount: 20_000 }];
    this.note(this.works, { id: ordered?.id, orderId: ordered?.id, goods, payments });
  }

  private note(
    deals: Deal[],
    { id = "", orderId = "", goods, payments, month = "" }: Partial<Deal> & Pick<Deal, "goods" | "payments">,
  ): void {
    const deal = { id, orderId, goods, total: getTotal(goods), payments, month, gownsFromShelf: 0 };
    this.handOver(deal);
    deals.push(deal);
  }

  private async exchange(deal: Deal): Promise<void> {
    const goods = this.drawGoods();
    const { account, chosen } = this.drawAccount();
    await this.lab.send(this.lab.a);
    const answer = await this.application.editSale(deal.id, toUnits(goods), chosen);
    this.say(`makes ${deal.id} one for ${getTotal(goods)}: ${answer}`);
    this.replaceGoods(deal, goods);
    deal.payments = [{ account, amount: deal.total }];
  }

  private async changeCredit(deal: Deal): Promise<void> {
    const goods = this.drawGoods();
    await this.lab.send(this.lab.a);
    const answer = await this.application.editOrderInCart(deal.orderId, toUnits(goods));
    this.say(`makes ${deal.id} one for ${getTotal(goods)}: ${answer}`);
    if (answer !== "changed") return;
    this.replaceGoods(deal, goods);
    deal.month = getRest(deal) > 0 ? "" : deal.month || getMonth();
  }

  private async collect(deal: Deal): Promise<void> {
    const rest = getRest(deal);
    const payment = { account: this.drawAccount().account, amount: this.choose.of([rest, Math.min(rest, 9_000)]) };
    const draft = { type: "installment", note: "", amount: payment.amount } as const;
    const transferTo = payment.account === "nequi" ? "nequi" : "";
    const { notice } = await this.application.registerPayment(deal.id, draft, transferTo);
    this.say(`gets ${payment.amount} for ${deal.id}: ${notice}`);
    deal.payments.push(payment);
    if (getRest(deal) === 0) deal.month = getMonth();
  }

  private async takeBackPayment(deal: Deal): Promise<void> {
    await this.lab.send(this.lab.a);
    const place = this.choose.number(deal.payments.length);
    const { notice } = await this.application.deletePayment(deal.id, place);
    this.say(`takes back a payment of ${deal.id}: ${notice}`);
    deal.payments.splice(place, 1);
    deal.month = "";
  }

  private async finish(deal: Deal): Promise<void> {
    await this.lab.send(this.lab.a);
    const { account } = this.drawAccount();
    const notice = await this.application.payForWork(deal.id, 1, account === "nequi" ? account : "");
    this.say(`hands ${deal.id} over: ${notice}`);
    deal.payments.push({ account, amount: getRest(deal) });
    deal.month = getMonth();
  }

  private async void(deal: Deal): Promise<void> {
    await this.lab.send(this.lab.a);
    this.say(`voids ${deal.id}: ${await this.application.voidSale(deal.id)}`);
    this.forget(this.sales, deal);
  }

  private async callOff(deals: Deal[], deal: Deal): Promise<void> {
    await this.lab.send(this.lab.a);
    this.say(`calls ${deal.id} off: ${await this.application.takeStep(deal.orderId, "cancel")}`);
    this.forget(deals, deal);
  }

  private forget(deals: Deal[], deal: Deal): void {
    this.takeBack(deal);
    deals.splice(deals.indexOf(deal), 1);
  }

  /** The shop has no more of the large size, or has it again. */
  private async changeSizes(): Promise<void> {
    const isThere = this.larges !== undefined;
    await this.application.changeProduct("shirt", ({ variants }) => ({
      variants: isThere
        ? variants.filter(({ id }) => id !== "16")
        : [...variants, { ...sizes[1], type: "Talla", name: "16" }],
    }));
    this.larges = isThere ? undefined : 99;
    this.say(isThere ? "gives the large size up" : "has the large size again");
  }

  private replaceGoods(deal: Deal, goods: readonly Good[]): void {
    this.takeBack(deal);
    Object.assign(deal, { goods, total: getTotal(goods) });
    this.handOver(deal);
  }

  private handOver(deal: Deal): void {
    const count = (wanted: Good) => deal.goods.filter((good) => good === wanted).length;
    deal.gownsFromShelf = Math.min(this.shelf.gowns, count(gown));
    this.shelf.gowns -= deal.gownsFromShelf;
    this.shelf.small -= count(small);
    if (this.larges !== undefined) this.larges -= count(large);
  }

  private takeBack(deal: Deal): void {
    const count = (wanted: Good) => deal.goods.filter((good) => good === wanted).length;
    this.shelf.gowns += deal.gownsFromShelf;
    this.shelf.small += count(small);
    if (this.larges !== undefined) this.larges += count(large);
  }

  countShelf(): Record<string, number> {
    const { small: eights, gowns } = this.shelf;
    return { "shirt/8": eights, gown: gowns, ...(this.larges !== undefined && { "shirt/16": this.larges }) };
  }

  countMoney(): Record<Account, number> {
    const payments = [...this.sales, ...this.credits, ...this.works].flatMap((deal) => deal.payments);
    const count = (wanted: Account) =>
      sum(payments.filter(({ account }) => account === wanted).map(({ amount }) => amount));
    return { cash: count("cash"), nequi: count("nequi") };
  }

  sumMonth(month: string) {
    const paid = [...this.sales, ...this.credits, ...this.works].filter((deal) => deal.month === month);
    const revenue = sum(paid.map(({ total }) => total));
    return { revenue, profit: revenue - sum(paid.flatMap(({ goods }) => goods.map(({ cost }) => cost))) };
  }
}
