import type { StoreRow } from "../../../core/rules/storeRow";
import { noteCashChange } from "../../../sales/records/cashChanges";
import type { FinanceRecord } from "../../records/financeRecord";
import {
  addClosedSales,
  isBeingClosed,
  isClosedSale,
  listTurnMoney,
  listTurnSales,
  takeOutClosedSale,
} from "../../yearClose/turnSales";
import type { TurnRecords } from "../turnCash";

const TEAM = ["ana", "beto", "caro"];
const METHODS = ["Efectivo", "Efectivo", "Efectivo", "Tarjeta", "Transferencia"];

/** The ways in which finances tell of the shop's own money, each with what it does to the drawer that it names. */
const MOVEMENTS: readonly (readonly [sign: number, fields: object])[] = [
  [-1, { type: "expense", category: "supplier_purchase", walletId: "cash" }],
  [-1, { type: "profit", direction: "debit", financeDirection: "outflow", walletId: "cash" }],
  [-1, { type: "store_delivery_wallet", financeDirection: "outflow", direction: "debit", walletId: "cash" }],
  [1, { type: "capital", financeDirection: "income", transactionType: "income", walletId: "cash", chargeId: "loan" }],
  [1, { type: "payment_wallet", movementType: "wallet_deposit", direction: "credit", walletId: "cash" }],
  [1, { type: "cash_on_delivery_wallet", direction: "debit", arrivalWalletId: "cash" }],
  [0, { type: "expense", category: "supplier_purchase", walletId: "nequi" }],
];

/**
 * Some random days of a small shop: the records that Quorvi would have, and beside them what really lies in each drawer, noted by
 * hand whenever somebody takes money or hands it over.
 */
export class DrawerHistory {
  sales: readonly StoreRow[] = [];
  orders: readonly StoreRow[] = [];
  layaways: readonly StoreRow[] = [];
  finances: readonly FinanceRecord[] = [];
  shifts: readonly StoreRow[] = [];
  /** Sales that the year's close has deleted, and that a device may still have. */
  closedSales: readonly StoreRow[] = [];
  closedFinances: readonly FinanceRecord[] = [];
  /** What lies in each drawer. */
  readonly drawers = new Map<string, number>();
  readonly diary: string[] = [];

  private closedAt = "";
  private time = Date.UTC(2026, 11, 28, 8);
  private count = 0;

  constructor(private seed: number) {}

  /** Something happens, minutes or hours after the last. */
  live(): void {
    this.time += (1 + this.draw(240)) * 60_000;
    const common = [this.openTurn, this.openTurn, this.closeTurn, this.sell, this.sell, this.sell, this.sell];
    const later = [this.change, this.correct, this.void, this.void, this.takeAdvance, this.payWork, this.callOff];
    const credit = [this.sellOnCredit, this.payCredit, this.takeBack, this.cancelCredit];
    const shopMoney = [this.moveShopMoney, this.moveShopMoney, this.deleteMovement];
    const rare = this.draw(12) === 0 ? [this.closeYear] : [];
    const event = this.pick([...common, ...later, ...credit, ...shopMoney, ...rare]);
    const noted = event.call(this, this.pick(TEAM));
    if (noted) this.diary.push(`${this.now} ${event.name}: ${noted}`);
  }

  get now(): string {
    return new Date(this.time).toISOString();
  }

  /** The records as a device has them, which may not have heard yet what the year's close has deleted. */
  getRecords(isLate = false): TurnRecords {
    const allSales = isLate ? [...this.sales, ...this.closedSales] : this.sales;
    const storeSales = allSales.filter(({ status }) => status !== "canceled");
    const storeFinances = isLate ? [...this.finances, ...this.closedFinances] : this.finances;
    return { storeSales, allSales, orders: this.orders, layaways: this.layaways, storeFinances, shifts: this.shifts };
  }

  listOpenTurns(): readonly StoreRow[] {
    return this.shifts.filter(({ status }) => status === "open");
  }

  private draw(limit: number): number {
    this.seed = (this.seed * 48_271) % 2_147_483_647;
    return this.seed % limit;
  }

  private pick<Item>(items: readonly Item[]): Item {
    return items[this.draw(items.length)] as Item;
  }

  private findTurn = (person: unknown) => this.listOpenTurns().find(({ profileId }) => profileId === person);

  /** Notes what goes into a drawer, or out of it. */
  private move(turnId: unknown, amount: number): void {
    const id = String(turnId);
    this.drawers.set(id, (this.drawers.get(id) ?? 0) + amount);
  }

  /** Money goes back out of the drawer of the first of these people who has one open. */
  private handOver(people: readonly unknown[], amount: number): void {
    const giver = people.map(this.findTurn).find(Boolean);
    if (giver) this.move(giver.id, -amount);
  }

  private findTaker = (turnId: unknown) => this.shifts.find(({ id }) => id === turnId)?.profileId;

  /** The open turn of whoever does it, as tills note it. Older ones don't. */
  private noteTurn = (person: string): string => (this.draw(4) > 0 ? (this.findTurn(person)?.id ?? "") : "");

  private replace(list: readonly StoreRow[], old: StoreRow, change: object): readonly StoreRow[] {
    return list.map((row) => (row === old ? { ...row, ...change, updatedAt: this.now } : row));
  }

  private openTurn(profileId: string): string | undefined {
    if (this.findTurn(profileId)) return;
    const turn = {
      id: `t${++this.count}`,
      profileId,
      status: "open",
      startTime: this.now,
      baseAmount: this.draw(9) * 1_000,
    };
    this.shifts = [...this.shifts, turn];
    this.drawers.set(turn.id, turn.baseAmount);
    return `${turn.id} of ${profileId}`;
  }

  private closeTurn(profileId: string): string | undefined {
    const turn = this.findTurn(profileId);
    if (!turn) return;
    this.shifts = this.replace(this.shifts, turn, { status: "closed", endTime: this.now });
    return turn.id;
  }

  private describePrice(total = (1 + this.draw(50)) * 1_000) {
    const paymentMethod = this.pick([...METHODS, "Mixto"]);
    const cash = Math.floor(total / 3);
    const shares = [
      { method: "Efectivo", amount: cash },
      { method: "Tarjeta", amount: total - cash },
    ];
    const isMixed = paymentMethod === "Mixto";
    return { total, paymentMethod, paymentBreakdown: isMixed ? shares : [] };
  }

  private countCash({ total, paymentMethod }: StoreRow): number {
    if (paymentMethod === "Mixto") return Math.floor(Number(total) / 3);
    return paymentMethod === "Efectivo" ? Number(total) : 0;
  }

  private sell(person: string): string | undefined {
    const turn = this.findTurn(person);
    const sale = {
      id: `s${++this.count}`,
      ...this.describePrice(),
      // Before the store counted its drawers, older versions noted nothing.
      shiftId: turn?.id ?? this.pick(["general", undefined]),
      profileId: person,
      createdAt: this.now,
      updatedAt: this.now,
    };
    this.sales = [...this.sales, sale];
    if (turn) this.move(turn.id, this.countCash(sale));
    return `${sale.id} in ${sale.shiftId}, ${sale.total} ${sale.paymentMethod}`;
  }

  private pickSale = (): StoreRow | undefined => {
    const sales = this.sales.filter(({ status }) => status !== "canceled");
    return sales.length > 0 ? this.pick(sales) : undefined;
  };

  /** Until its year's close is over, a sale can only be voided. */
  private pickChangeable(): StoreRow | undefined {
    const sale = this.pickSale();
    return sale && String(sale.updatedAt) > this.closedAt ? sale : undefined;
  }

  /** More or less of the same, and paid in the same manner. */
  private change(person: string): string | undefined {
    const sale = this.pickChangeable();
    if (!sale || sale.paymentMethod === "Mixto") return;
    const total = (1 + this.draw(50)) * 1_000;
    const changed = { ...sale, total };
    const giverId = this.noteTurn(person);
    const change = { total, ...noteCashChange(sale, changed, this.now, giverId) };
    this.handOver([giverId ? person : this.findTaker(sale.shiftId)], this.countCash(sale) - this.countCash(changed));
    this.sales = this.replace(this.sales, sale, change);
    return `${sale.id} to ${total} by ${giverId || "the seller"}`;
  }

  /** Somebody had noted the wrong method. Only the drawer that is still open follows. */
  private correct(): string | undefined {
    const sale = this.pickChangeable();
    if (!sale) return;
    const paid = this.describePrice(Number(sale.total));
    const isOpen = this.listOpenTurns().some(({ id }) => id === sale.shiftId);
    if (isOpen) this.move(sale.shiftId, this.countCash({ ...sale, ...paid }) - this.countCash(sale));
    const change = { ...paid, ...noteCashChange(sale, { ...sale, ...paid }, this.now) };
    this.sales = this.replace(this.sales, sale, change);
    return `${sale.id} to ${paid.paymentMethod}`;
  }

  private void(person: string): string | undefined {
    const sale = this.pickSale();
    if (!sale) return;
    const canceledShiftId = this.noteTurn(person);
    const seller = this.findTaker(sale.shiftId);
    this.handOver(canceledShiftId ? [person] : seller ? [seller, person] : [], this.countCash(sale));
    // As the cloud does while a year's close is broken off.
    for (const turn of this.shifts.filter((known) => isBeingClosed(known, sale))) {
      const closedYearSales = takeOutClosedSale({ turn, shifts: this.shifts }, sale);
      this.shifts = this.replace(this.shifts, turn, { closedYearSales });
    }
    this.sales = this.replace(this.sales, sale, { ...this.describeVoid(person), canceledShiftId });
    return `${sale.id} by ${person}${canceledShiftId && ` in ${canceledShiftId}`}`;
  }

  private describeVoid = (canceledByProfileId: string) => ({
    status: "canceled",
    canceledAt: this.now,
    canceledByProfileId,
  });

  private takeAdvance(person: string): string | undefined {
    const turn = this.findTurn(person);
    if (!turn) return;
    const [amount, paymentMethod] = [(1 + this.draw(9)) * 1_000, this.pick(METHODS)];
    const order = {
      id: `o${++this.count}`,
      paymentMethod,
      total: 90_000,
      advanceShiftId: turn.id,
      createdAt: this.now,
      madeToOrderDownPayment: { enabled: true, amount, payments: [] },
    };
    this.orders = [...this.orders, order];
    if (paymentMethod === "Efectivo") this.move(turn.id, amount);
    return `${order.id} in ${turn.id}, ${amount} ${paymentMethod}`;
  }

  private pickWork = () => {
    const orders = this.orders.filter(({ status }) => status !== "canceled");
    return orders.length > 0 ? this.pick(orders) : undefined;
  };

  private payWork(person: string): string | undefined {
    const [order, turn] = [this.pickWork(), this.findTurn(person)];
    if (!order || !turn) return;
    const [amount, paymentMethod] = [(1 + this.draw(9)) * 100, this.pick(METHODS)];
    const advance = order.madeToOrderDownPayment as { payments: object[] };
    const payments = [...advance.payments, { amount, paymentMethod, shiftId: turn.id, date: this.now }];
    this.orders = this.replace(this.orders, order, { madeToOrderDownPayment: { ...advance, payments } });
    if (paymentMethod === "Efectivo") this.move(turn.id, amount);
    return `${order.id} in ${turn.id}, ${amount} ${paymentMethod}`;
  }

  private callOff(person: string): string | undefined {
    const order = this.pickWork();
    if (!order) return;
    const advance = order.madeToOrderDownPayment as { amount: number; payments: Payment[] };
    const first = {
      amount: advance.amount,
      paymentMethod: String(order.paymentMethod),
      shiftId: String(order.advanceShiftId),
    };
    this.giveBack([first, ...advance.payments], person);
    this.orders = this.replace(this.orders, order, this.describeVoid(person));
    return `${order.id} by ${person}`;
  }

  private giveBack(payments: readonly Payment[], person?: string): void {
    for (const { amount, paymentMethod, shiftId } of payments) {
      if (paymentMethod === "Efectivo") this.handOver([person, this.findTaker(shiftId)], amount);
    }
  }

  private sellOnCredit(): string {
    const layaway = { id: `l${++this.count}`, status: "con_saldo", total: 90_000, payments: [] };
    this.layaways = [...this.layaways, layaway];
    return layaway.id;
  }

  private pickCredit = () => {
    const credits = this.layaways.filter(({ status }) => status !== "canceled");
    return credits.length > 0 ? this.pick(credits) : undefined;
  };

  private payCredit(person: string): string | undefined {
    const [layaway, turn] = [this.pickCredit(), this.findTurn(person)];
    if (!layaway || !turn) return;
    const payment = { amount: (1 + this.draw(9)) * 10, paymentMethod: this.pick(METHODS), shiftId: turn.id };
    this.layaways = this.replace(this.layaways, layaway, { payments: [...(layaway.payments as Payment[]), payment] });
    if (payment.paymentMethod === "Efectivo") this.move(turn.id, payment.amount);
    return `${layaway.id} in ${turn.id}, ${payment.amount} ${payment.paymentMethod}`;
  }

  private takeBack(): string | undefined {
    const layaway = this.pickCredit();
    const [payment, ...payments] = (layaway?.payments ?? []) as Payment[];
    if (!layaway || !payment) return;
    const returnedPayments = [...((layaway.returnedPayments as Payment[]) ?? []), { ...payment, returnedAt: this.now }];
    this.giveBack([payment]);
    this.layaways = this.replace(this.layaways, layaway, { payments, returnedPayments });
    return `${layaway.id}, ${payment.amount} of ${payment.shiftId}`;
  }

  private cancelCredit(person: string): string | undefined {
    const layaway = this.pickCredit();
    if (!layaway) return;
    this.giveBack(layaway.payments as Payment[], person);
    this.layaways = this.replace(this.layaways, layaway, this.describeVoid(person));
    return `${layaway.id} by ${person}`;
  }

  /** Somebody pays for the shop, takes money home or brings some, out of any drawer that is open. */
  private moveShopMoney(person: string): string | undefined {
    const turn = this.findTurn(person);
    if (!turn) return;
    const [sign, fields] = this.pick(MOVEMENTS);
    const amount = (1 + this.draw(20)) * 1_000;
    const noted = { id: `f${++this.count}`, shiftId: turn.id, amount, createdAt: this.now, updatedAt: this.now };
    this.finances = [...this.finances, { ...fields, ...noted, moved: sign * amount }];
    this.move(turn.id, sign * amount);
    return `${noted.id} in ${turn.id}, ${sign * amount}`;
  }

  /** It was noted by mistake: no money had moved. */
  private deleteMovement(): string | undefined {
    const known = this.finances.filter(({ updatedAt }) => String(updatedAt) > this.closedAt);
    const finance = known.length > 0 ? this.pick(known) : undefined;
    if (!finance) return;
    this.finances = this.finances.filter((other) => other !== finance);
    this.move(finance.shiftId, -Number(finance.moved));
    return finance.id;
  }

  /** Each open drawer notes what it has of the year's sales. Then they are deleted, some of them only with the next close. */
  private closeYear(): string {
    const sales = this.sales.filter(isClosedSale);
    const turnSales = [...listTurnSales(sales), ...listTurnMoney(this.finances)];
    for (const turn of this.listOpenTurns()) {
      const closedYearSales = addClosedSales({ turn, shifts: this.shifts }, turnSales, this.now);
      if (closedYearSales) this.shifts = this.replace(this.shifts, turn, { closedYearSales });
    }
    this.closedAt = this.now;
    const closed = this.draw(2) ? sales : sales.slice(this.draw(sales.length + 1));
    this.sales = this.sales.filter((sale) => !closed.includes(sale));
    this.closedSales = [...this.closedSales, ...closed];
    const kept = this.draw(2) ? 0 : this.draw(this.finances.length + 1);
    this.closedFinances = [...this.closedFinances, ...this.finances.slice(kept)];
    this.finances = this.finances.slice(0, kept);
    return `${closed.length} of ${sales.length} sales`;
  }
}

interface Payment {
  amount: number;
  paymentMethod: string;
  shiftId: string;
}
