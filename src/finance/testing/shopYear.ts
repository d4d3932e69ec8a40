/*
 * Plays a random year of a shop and writes its events twice: as sales, orders, finance records or
 * products, and as plain totals in private books. live() runs one random event, so many calls make
 * a year. sumDays and sumUp then calculate from the books alone, without reading the records, so
 * their results can be compared with those of code that does read them. An event must therefore
 * change both sides in the same step. The seed decides all draws: the same seed and the same calls
 * give the same year.
 */
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";

/** What was sold on one day, where the money went, and what the goods had cost. */
interface Sold {
  /**
   * Written as "2026-03-07", so that sumDays can choose a month or a year by the beginning of the
   * text.
   */
  day: string;
  /**
   * For the goods alone: delivery fees, card surcharges and tips stay out of it.
   */
  revenue: number;
  /**
   * For the whole quantity, not for one piece.
   */
  cost: number;
  /** Tips for the staff. */
  tips: number;
  /**
   * Amounts by account. They can exceed the revenue, as with a tip, or be empty while a carrier or
   * the buyer still has the money.
   */
  paid: Readonly<Record<string, number>>;
}

const STORE = "la-esquina";
const BANK = "transfer-1";
/**
 * The buyer pays this in sellSent, and the carrier takes the same amount in buyGuide.
 */
const GUIDE_PRICE = 9_500;

/** The account for each way of paying. Only a sale to the bank account names it in its record. */
const PAYMENTS = [
  { account: "cash", paymentMethod: "Efectivo" },
  { account: "card", paymentMethod: "Tarjeta" },
  { account: "transfer_general", paymentMethod: "Transferencia" },
  { account: BANK, paymentMethod: "Transferencia", financeWalletId: BANK },
] as const;

/**
 * What the settings records of the bank account have in common: the first one below and those that
 * recallOpening adds.
 */
const account = { type: "payment_wallet", financeScope: "payment_wallet", walletId: BANK };

/**
 * A random year of a small shop: the records that Quorvi would have, and beside them what somebody would have written
 * in a paper book.
 */
export class ShopYear {
  /**
   * Events replace these lists and the rows they change instead of writing into them, so a list
   * that was read earlier keeps its contents.
   */
  sales: readonly FinanceSale[] = [];
  orders: readonly FinanceSale[] = [];
  finances: readonly FinanceRecord[] = [
    { ...account, id: BANK, storeId: STORE, movementType: "wallet_config", walletName: "Banco", amount: 0 },
  ];

  products: readonly InventoryProduct[] = [];

  /** The paper book: totals for each day. */
  private readonly sold = new Map<string, Sold>();
  /** Goods that customers took on credit, until they have paid all of them. */
  private readonly owed = new Map<string, Sold>();
  /**
   * Withdrawals by their type. Expenses count as taken from the profit.
   */
  private readonly taken = { profit: 0, capital: 0 };
  /**
   * What has been paid so far for unfinished work and open debts, by order. The entry must go when
   * the order enters `sold` with its full price, or the money would count twice.
   */
  private readonly advances = new Map<string, number>();
  /**
   * Net change of each account through anything but sales and advances; negative when more went
   * out than came in.
   */
  private readonly moved: Record<string, number> = {};
  /** What was in the bank account before there was Quorvi. */
  hadBefore = 0;
  /**
   * What the carrier has settled, either by paying the store or by keeping the price of a guide.
   * Both reduce what it still owes.
   */
  private carrierPaid = 0;
  /**
   * Kept by sale, so that voiding a sale also removes its courier's fee.
   */
  private readonly forCouriers = new Map<string, number>();
  private couriersPaid = 0;
  private readonly shelf = new Map<string, number>();
  private readonly collected = new Map<string, number>();

  private seed: number;
  /**
   * Shared by sales, orders and finance records, so no number is given out twice.
   */
  private count = 0;

  constructor(seed: number) {
    this.seed = seed;
  }

  /**
   * A whole number from 0 to limit - 1. With seed 1 the next seed is 48,271, and draw(12) gives 7.
   * The product stays far below 2^53, so it is exact. The seed must not be 0, which would stay 0
   * forever.
   */
  private draw(limit: number): number {
    this.seed = (this.seed * 48_271) % 2_147_483_647;
    return this.seed % limit;
  }

  /**
   * An empty list gives undefined in spite of the type, because a remainder by 0 is NaN. Callers
   * whose list can be empty check for that.
   */
  private pick<Item>(items: readonly Item[]): Item {
    return items[this.draw(items.length)] as Item;
  }

  /**
   * An event that finds nothing to work on, such as a delivery without a waiting order, leaves
   * everything as it was.
   */
  live(): void {
    // Repeating a method makes it likelier: `sell` has 5 of the 28 places in the whole draw.
    const events = [this.sell, this.sell, this.sell, this.sell, this.sell, this.sellMixed, this.change, this.void];
    const others = [this.orderOnline, this.deliver, this.beginWork, this.finishWork, this.sendOnDelivery];
    const rare = [this.sellBrought, this.sellWithTip, this.sellWithSurcharge, this.payCourier, this.fillShelf];
    rare.push(this.recallOpening);
    const later = [this.sellOnCredit, this.payCredit, this.payCredit, this.sellSent, this.buyGuide];
    // The methods were taken off the object, so `this` has to be given back to the chosen one.
    this.pick([...events, ...others, ...rare, ...later, this.withdraw, this.withdraw, this.spend, this.moveMoney]).call(
      this,
    );
  }

  /**
   * Makes the fields that all sales and orders share, and the matching note for the book. Days end
   * at 28, so that every month has them. The order of the draws is part of what a seed means:
   * moving one changes the whole year.
   */
  private describe(day = `2026-${this.pad(1 + this.draw(12))}-${this.pad(1 + this.draw(28))}`) {
    const id = `r${++this.count}`;
    // Draws of 9, 20 and 1 give a price of 9,500, a cost of 2,000 and a quantity of 2: revenue
    // 19,000, cost 4,000. The cost can exceed the price, so there are losses too.
    const [price, cost, quantity] = [(1 + this.draw(50)) * 950, this.draw(400) * 100, 1 + this.draw(4)];
    const record = {
      id,
      storeId: STORE,
      orderNumber: `QV-${this.count}`,
      date: `${day}T${this.pad(this.draw(24))}:30:00`,
      items: [{ name: "Pan", price, cost, quantity }],
      total: price * quantity,
    };
    // `paid` is missing here, since only the event knows which account receives the money.
    return { record, note: { day, revenue: price * quantity, cost: cost * quantity, tips: 0 } };
  }

  private readonly pad = (part: number) => String(part).padStart(2, "0");

  private sell(): void {
    const { record, note } = this.describe();
    // The account's name goes into the book only. In the record, a transfer to the bank account
    // differs from a general one by its financeWalletId alone.
    const { account, ...payment } = this.pick(PAYMENTS);
    this.sales = [...this.sales, { ...record, ...payment, status: "completed", paymentStatus: "paid" }];
    this.sold.set(record.id, { ...note, paid: { [account]: note.revenue } });
  }

  private sellMixed(): void {
    const { record, note } = this.describe();
    // The transfer takes the remainder, so rounding loses nothing: 950 becomes 316 in cash and 634
    // by transfer.
    const cash = Math.floor(note.revenue / 3);
    const paymentBreakdown = [
      { method: "Efectivo", amount: cash },
      { method: "Transferencia", amount: note.revenue - cash },
    ];
    this.sales = [...this.sales, { ...record, paymentMethod: "Mixto", paymentBreakdown, financeWalletId: BANK }];
    this.sold.set(record.id, { ...note, paid: { cash, [BANK]: note.revenue - cash } });
  }

  /** Delivered by the store's own courier, who receives what the buyer pays for it. */
  private sellBrought(): void {
    const { record, note } = this.describe();
    const fee = 4_500;
    const shipping = { enabled: true, amount: fee, providerAmount: fee };
    const paid = { shipping, total: note.revenue + fee, paymentMethod: "Efectivo", status: "completed" };
    // `paid` comes last because its total, with the fee, must replace the one from describe().
    this.sales = [...this.sales, { ...record, ...paid }];
    // Goods for 9,500 bring 14,000 in cash but only 9,500 of revenue; the other 4,500 are owed to
    // the courier.
    this.sold.set(record.id, { ...note, paid: { cash: note.revenue + fee } });
    this.forCouriers.set(record.id, fee);
  }

  /**
   * Pays a third of one fee whether or not a courier is owed anything, so their balance can go
   * below zero.
   */
  private payCourier(): void {
    const wallet = { type: "store_delivery_wallet", financeScope: "store_delivery_wallet" };
    this.note({ ...wallet, direction: "debit", amount: 1_500, walletId: "cash" });
    this.couriersPaid += 1_500;
    this.move("cash", -1_500);
  }

  /** Paid by card with a surcharge, which the operator of the card terminal keeps. */
  private sellWithSurcharge(): void {
    const { record, note } = this.describe();
    const paid = { cardSurchargeAmount: 900, total: note.revenue + 900, paymentMethod: "Tarjeta", status: "completed" };
    this.sales = [...this.sales, { ...record, ...paid }];
    // For goods at 9,500 the record says 10,400, but only 9,500 reach the card account.
    this.sold.set(record.id, { ...note, paid: { card: note.revenue } });
  }

  private sellWithTip(): void {
    const { record, note } = this.describe();
    const [tips, total] = [1_200, note.revenue + 1_200];
    this.sales = [...this.sales, { ...record, tipAmount: tips, total, paymentMethod: "Efectivo" }];
    // The tip is in the cash but not in the revenue. sumUp adds it to the capital, so it never
    // looks like profit.
    this.sold.set(record.id, { ...note, tips, paid: { cash: total } });
  }

  /** Sold on credit: some of it is paid at once, the rest in parts. */
  private sellOnCredit(): void {
    const { record, note } = this.describe();
    // A fifth, rounded down, so something always remains to be paid.
    const paid = Math.floor(record.total / 5);
    this.orders = [...this.orders, { ...record, ...this.owe(record.total, paid), paymentMethod: "Fiado" }];
    this.advances.set(record.id, paid);
    // The sale waits in `owed` and counts as revenue only once it is paid in full. Until then its
    // money is in `advances`.
    this.owed.set(record.id, { ...note, paid: {} });
  }

  /**
   * The state of a credit order after a payment. The status "con_saldo" is what payCredit looks
   * for.
   */
  private readonly owe = (total: number, paid: number) => ({
    status: paid < total ? "con_saldo" : "paid",
    paymentStatus: paid < total ? "partial" : "paid",
    layawayPaidAmount: paid,
    layawayRemainingBalance: total - paid,
  });

  /**
   * Pays half of the price or whatever is left, so the second payment always settles the debt: of
   * 9,500, the buyer has paid 1,900, then 6,650, then 9,500.
   */
  private payCredit(): void {
    const order = this.pick(this.orders.filter(({ status }) => status === "con_saldo"));
    const [item] = (order?.items ?? []) as { cost: number; quantity: number }[];
    if (!order || !item) return;
    const total = Number(order.total);
    const paid = Math.min(total, Number(order.layawayPaidAmount) + Math.ceil(total / 2));
    // Drawn anew, without regard to the day of the order. The sale will count on the day of the
    // last payment.
    const day = `2026-${this.pad(1 + this.draw(12))}-20`;
    this.replaceOrder(order, { ...this.owe(total, paid), ...(paid === total && { paidAt: `${day}T18:00:00` }) });
    this.advances.set(order.id, paid);
    if (paid < total) return;
    // The order moves from both waiting books into `sold`. The whole price is entered as cash
    // there, which includes the advance removed here.
    this.advances.delete(order.id);
    this.owed.delete(order.id);
    this.sold.set(order.id, { day, revenue: total, cost: item.cost * item.quantity, tips: 0, paid: { cash: total } });
  }

  /** Sent with a carrier, whose guide is bought later. */
  private sellSent(): void {
    const { record, note } = this.describe();
    const quoteSnapshot = { provider: "99envios", quoteId: "q1" };
    const shipping = { enabled: true, amount: GUIDE_PRICE, providerAmount: GUIDE_PRICE, quoteSnapshot };
    const total = note.revenue + GUIDE_PRICE;
    // The sale and its parcel name each other through orderId and saleId, and both carry the same
    // total. The book has one entry, under the sale's id.
    const sale = { ...record, shipping, total, paymentMethod: "Efectivo", orderId: `parcel-of-${record.id}` };
    this.sales = [...this.sales, { ...sale, status: "completed" }];
    const parcel = { ...sale, id: sale.orderId, saleId: record.id, status: "pending_shipping", paymentStatus: "paid" };
    this.orders = [...this.orders, parcel];
    this.sold.set(record.id, { ...note, paid: { cash: total } });
  }

  /** The carrier deducts its price from what it collects for the store. */
  private buyGuide(): void {
    // A bought guide changes the status to "shipped", so no parcel is charged twice.
    const order = this.pick(this.orders.filter(({ status }) => status === "pending_shipping"));
    if (!order) return;
    // The buyer has paid the store already, so the carrier isn't asked to collect for this parcel.
    const envios99 = { provider: "99envios", guideNumber: "123", realGuideCreated: true, AplicaContrapago: false };
    const shipping = { ...(order.shipping as object), envios99 };
    this.replaceOrder(order, { shipping, status: "shipped" });
    // The sale has its own copy of the shipping details and must show the same guide as the order.
    this.sales = this.sales.map((sale) => (sale.id === order.saleId ? { ...sale, shipping } : sale));
    this.carrierPaid += GUIDE_PRICE;
  }

  private fillShelf(): void {
    // There are only eight ids. Drawing one again replaces the product, and its value on the shelf
    // with it.
    const id = `p${this.draw(8)}`;
    const [cost, stock] = [100 * this.draw(90), this.draw(40)];
    this.products = [...this.products.filter((product) => product.id !== id), { id, name: id, cost, stock }];
    this.shelf.set(id, cost * stock);
  }

  /** Voids or corrects a sale that was charged wrongly. */
  private change(): void {
    const sale = this.pick(this.sales);
    const sold = sale && this.sold.get(sale.id);
    const [paidTo = "", ...others] = Object.keys(sold?.paid ?? {});
    // Only plain sales can be corrected: in the book under their own id, paid to one account,
    // without an order, and without a fee, surcharge or tip in the total. Elsewhere a new total
    // would have to be divided.
    if (!sold || others.length || sale.orderId || sale.total !== sold.revenue) return;
    const total = sold.revenue + 1_000;
    this.sales = this.sales.map((row) => (row === sale ? { ...sale, total } : row));
    // The cost stays, so the correction raises the profit by 1,000.
    this.sold.set(sale.id, { ...sold, revenue: total, paid: { [paidTo]: total } });
  }

  private void(): void {
    const sale = this.pick(this.sales);
    // A sale that belongs to an order stays, because the order would still show the same money.
    if (!sale || sale.orderId) return;
    this.sales = this.sales.filter((row) => row !== sale);
    this.sold.delete(sale.id);
    this.forCouriers.delete(sale.id);
  }

  /** Ordered and paid online, and delivered some days later. */
  private orderOnline(): void {
    const { record, note } = this.describe();
    const { account, ...payment } = this.pick(PAYMENTS);
    this.orders = [...this.orders, { ...record, ...payment, status: "pending_delivery", paymentStatus: "paid" }];
    // The money counts from the day of the order. `deliver` therefore writes nothing in the book.
    this.sold.set(record.id, { ...note, paid: { [account]: note.revenue } });
  }

  /** The order becomes a sale for the same money. */
  private deliver(): void {
    const order = this.pick(this.orders.filter(({ status }) => status === "pending_delivery"));
    if (!order) return;
    // The sale gets an id that the book doesn't know; the entry remains under the order's id.
    const sale = { ...order, id: `sale-of-${order.id}`, orderId: order.id, status: "completed" };
    this.sales = [...this.sales, sale];
    this.replaceOrder(order, { status: "delivered", saleId: sale.id });
  }

  /**
   * Finds the row by identity, so it must come from the current list. A row that was already
   * replaced would change nothing.
   */
  private replaceOrder(order: FinanceSale, change: object): void {
    this.orders = this.orders.map((row) => (row === order ? { ...order, ...change } : row));
  }

  /** A cake for Saturday: part of it is paid with the order. */
  private beginWork(): void {
    const { record } = this.describe();
    const order = { ...record, paymentMethod: "Efectivo", paymentStatus: "partial", status: "in_progress" };
    this.orders = [...this.orders, order];
    // Half, rounded down: 475 of 950.
    const amount = Math.floor(record.total / 2);
    const category = "made_to_order_down_payment";
    const income = { type: "capital", financeDirection: "income", category, orderId: record.id, amount };
    this.finances = [...this.finances, { ...income, id: `advance-${record.id}`, storeId: STORE, date: record.date }];
    // The advance is in the account but isn't revenue until finishWork.
    this.advances.set(record.id, amount);
  }

  private finishWork(): void {
    const order = this.pick(this.orders.filter(({ status }) => status === "in_progress"));
    if (!order) return;
    const [item] = order.items as { price: number; cost: number; quantity: number }[];
    if (!item) return;
    this.replaceOrder(order, { status: "done", paymentStatus: "paid" });
    const revenue = item.price * item.quantity;
    // The work counts on the day it was ordered, whenever it is finished.
    const day = String(order.date).slice(0, 10);
    this.advances.delete(order.id);
    this.sold.set(order.id, { day, revenue, cost: item.cost * item.quantity, tips: 0, paid: { cash: revenue } });
  }

  /** The carrier collects the money and hands over some of it later. */
  private sendOnDelivery(): void {
    const { record, note } = this.describe();
    const isDelivered = this.draw(2) === 0;
    const state = { status: isDelivered ? "delivered" : "shipped", paymentMethod: "Contra entrega" };
    this.orders = [...this.orders, { ...record, ...state }];
    // A parcel on its way has brought no money yet, so the book says nothing about it.
    if (!isDelivered) return;
    // It is revenue, but no account has received it: the carrier has the money.
    this.sold.set(record.id, { ...note, paid: {} });
    this.collected.set(record.id, note.revenue);
    const amount = 500;
    const paid = { financeScope: "cash_on_delivery_wallet", movementType: "withdrawal", direction: "debit", amount };
    const arrival = { id: `carrier-${record.id}`, storeId: STORE, date: record.date, arrivalWalletId: BANK };
    this.finances = [...this.finances, { ...paid, ...arrival }];
    // The carrier hands over 500 at once. Of 9,500 collected it then still owes 9,000.
    this.carrierPaid += amount;
    this.move(BANK, amount);
  }

  /**
   * Adds a finance record in the middle of the year. The given fields come last and can replace
   * the usual ones.
   */
  private note(record: object): void {
    const id = `f${++this.count}`;
    this.finances = [...this.finances, { id, storeId: STORE, date: "2026-06-15T12:00:00", ...record }];
  }

  private move(account: string, amount: number): void {
    this.moved[account] = (this.moved[account] ?? 0) + amount;
  }

  /**
   * Takes 100 to 2,099 without looking at the balance, so accounts can go below zero.
   */
  private withdraw(): void {
    const type = this.pick(["profit", "capital"] as const);
    const { account: walletId } = this.pick(PAYMENTS);
    const amount = 100 + this.draw(2_000);
    this.note({ type, withdrawalType: type, amount, walletId });
    this.taken[type] += amount;
    this.move(walletId, -amount);
  }

  /** The owner remembers better what was in the bank account at first. Older versions added a record each time. */
  private recallOpening(): void {
    // Replaces the earlier amount instead of adding to it, so only the last memory counts.
    this.hadBefore = this.draw(9) * 50_000;
    // The count serves as milliseconds, such as ".041", so that a later record is also the newer
    // one while the count is below 1,000.
    const updatedAt = `2026-06-15T12:00:00.${String(this.count % 1_000).padStart(3, "0")}`;
    const settings = { ...account, movementType: "wallet_config", walletName: "Banco", amount: 0 };
    this.note({ ...settings, openingBalance: this.hadBefore, updatedAt });
  }

  private spend(): void {
    this.note({ type: "expense", amount: 700, walletId: "cash" });
    this.taken.profit += 700;
    this.move("cash", -700);
  }

  /**
   * Two records for one transfer. Profit and capital stay the same, since the money only changes
   * its place.
   */
  private moveMoney(): void {
    const movement = { type: "payment_wallet", financeScope: "payment_wallet", movementType: "manual_adjustment" };
    this.note({ ...movement, walletId: "cash", direction: "debit", amount: 5_000 });
    this.note({ ...movement, walletId: BANK, direction: "credit", amount: 5_000 });
    this.move("cash", -5_000);
    this.move(BANK, 5_000);
  }

  /** Totals of the days whose dates begin with this text, such as "2026-03". */
  sumDays(begin: string, pages: "sold" | "owed" = "sold") {
    const sums = { revenue: 0, cost: 0, profit: 0, tips: 0 };
    for (const { day, revenue, cost, tips } of this[pages].values()) {
      if (!day.startsWith(begin)) continue;
      sums.revenue += revenue;
      sums.cost += cost;
      sums.profit += revenue - cost;
      sums.tips += tips;
    }
    return sums;
  }

  /**
   * A cash sale of 9,500 with a cost of 2,000 adds 7,500 to the profit, 2,000 to the capital and
   * 9,500 to the cash. Open debts count only with what has been paid on them.
   */
  sumUp() {
    const { profit, cost, tips } = this.sumDays("2026");
    // Every account that an event uses needs a 0 here; adding to a missing one would give NaN.
    const accounts = { cash: 0, card: 0, transfer_general: 0, [BANK]: 0 };
    const add = (amounts: Readonly<Record<string, number>>) => {
      for (const [name, amount] of Object.entries(amounts)) accounts[name as keyof typeof accounts] += amount;
    };
    for (const { paid } of this.sold.values()) add(paid);
    add(this.moved);
    const sum = (amounts: Iterable<number>) => [...amounts].reduce((total, amount) => total + amount, 0);
    // Made-to-order work and debts are always paid in cash here.
    accounts.cash += sum(this.advances.values());
    accounts[BANK] += this.hadBefore;
    return {
      profit: profit - this.taken.profit,
      capital: this.hadBefore + cost + tips + sum(this.advances.values()) - this.taken.capital,
      accounts,
      carrier: sum(this.collected.values()) - this.carrierPaid,
      couriers: sum(this.forCouriers.values()) - this.couriersPaid,
      stock: sum(this.shelf.values()),
    };
  }
}
