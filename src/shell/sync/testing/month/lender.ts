/*
 * Plays one person's loans, payments, withdrawals, transfers, sales and purchases on whichever
 * device is in use, and writes beside each what it should change. A deed calls the application,
 * tells the diary what came back, and then updates the book from its own arithmetic, not from the
 * application's figures. What was done is kept in lists, because later deeds correct, delete or
 * cancel it. The devices meet whenever the work moves from one to the other, so a deed finds the
 * earlier ones on its device.
 */
import type { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import type { SupplierPurchaseRecord } from "../../../../suppliers/purchases";
import type { Lab } from "../converge/lab";
import type { Device } from "../device";
import { STOCK_VALUE } from "./goods";
import { byTransfer, coffee } from "./stories/wishes";

const PRICE = 12_000;
const COST = 8_000;
const UNDO_MS = 11_000;
export const ACCOUNTS = ["cash", "nequi", "bancolombia"] as const;
const FUNDS = ["profit", "capital"] as const;
type Fund = (typeof FUNDS)[number];

/** What the page of finances shows. */
const NOTHING = { cash: 0, nequi: 0, bancolombia: 0, profit: 0, capital: 0, stock: STOCK_VALUE, difference: 0 };
type Money = typeof NOTHING;

/**
 * Keeps exactly what the withdrawal added to the book, so that deleting it can subtract the same.
 */
interface Expense {
  amount: number;
  adds: Partial<Money>;
}

/**
 * Fund and account are kept with each payment, because a correction or a return has to go to the
 * same places as the payment did.
 */
interface LoanPayment {
  amount: number;
  fund: Fund;
  account: (typeof ACCOUNTS)[number];
}

interface Loan {
  id: string;
  /** 1 for a loan that the shop has given, and -1 for one that it has taken. */
  sign: 1 | -1;
  /**
   * Falls with each payment and rises when one is taken back. A loan with 0 owed stays in the
   * list, where its payments can still be changed.
   */
  owed: number;
  /** The payments, newest first. */
  payments: LoanPayment[];
}

interface Purchase {
  record: SupplierPurchaseRecord;
  /** The debt to the supplier; empty for what was paid at once. */
  payableId: string;
  total: number;
  owed: number;
}

/** Somebody who borrows, lends, moves money between accounts and buys on credit, with a book of their own. */
export class Lender {
  readonly money = { ...NOTHING };
  private readonly expenses: Expense[] = [];
  private readonly loans: Loan[] = [];
  private readonly purchases: Purchase[] = [];
  private count = 0;
  device: Device;

  constructor(
    private readonly lab: Lab,
    private readonly choose: SeededChoice,
    private readonly say: (text: string) => void,
  ) {
    this.device = lab.a;
  }

  private get application() {
    return this.device.application;
  }

  /** Does something on either device, with a network or without. */
  async doSomething(): Promise<void> {
    const next = this.choose.of(this.lab.devices);
    if (next !== this.device) {
      // The devices have to meet before the change: the next deed may concern a loan or purchase
      // that so far only the old device knows.
      await this.meet();
      this.device = next;
      next.setOnline(this.choose.number(3) > 0);
    }
    const { expenses, purchases } = this;
    const open = this.loans.filter(({ owed }) => owed > 0);
    const begun = this.loans.filter(({ payments }) => payments.length > 0);
    const owed = purchases.filter((purchase) => purchase.owed > 0);
    // Deeds that need an earlier record are offered only while there is one. Paying a loan is
    // listed twice, which doubles its chance. Each entry draws its record only when it is run, so
    // the deeds that aren't picked use up no choices.
    const deeds = [
      ...[() => this.sell(), () => this.withdraw(), () => this.transfer(), () => this.borrow(), () => this.buy()],
      ...(expenses.length > 0 ? [() => this.deleteExpense(this.choose.of(expenses))] : []),
      ...(open.length > 0 ? [() => this.pay(this.choose.of(open)), () => this.pay(this.choose.of(open))] : []),
      ...(begun.length > 0
        ? [() => this.correct(this.choose.of(begun)), () => this.takeBack(this.choose.of(begun))]
        : []),
      ...(begun.length > 0 ? [() => this.deleteLoan(this.choose.of(begun))] : []),
      ...(owed.length > 0 ? [() => this.paySupplier(this.choose.of(owed))] : []),
      ...(purchases.length > 0 ? [() => this.cancel(this.choose.of(purchases))] : []),
    ];
    await this.choose.of(deeds)();
  }

  async meet(): Promise<void> {
    await this.lab.meet();
    // One round isn't enough: the first device synchronises before the second has sent its debts,
    // and hears of them only in the second round.
    for (const _ of ["send", "hear"])
      for (const { application } of this.lab.devices) await application.synchroniseDebts();
    await this.lab.meet();
  }

  private tell(text: string): void {
    this.say(`${this.device.name}${this.device.isOnline ? "" : ", without a network"}: ${text}`);
  }

  private add(adds: Partial<Money>, sign: 1 | -1 = 1): void {
    for (const [name, amount] of Object.entries(adds) as [keyof Money, number][]) this.money[name] += sign * amount;
  }

  /** Draws an amount that no other record has, so that each can be found by it. */
  private drawAmount(most = Number.MAX_SAFE_INTEGER): number {
    // A draw of 3 for the seventh amount gives 4,007. The upper limit is applied last, so a loan
    // with 500 owed is paid exactly 500.
    this.count++;
    return Math.min(most, (1 + this.choose.number(9)) * 1_000 + this.count);
  }

  private async sell(): Promise<void> {
    const account = this.choose.of(["cash", "nequi"] as const);
    const { notice } = await this.application.sellAs([coffee], account === "nequi" ? byTransfer(account) : {});
    this.tell(`sells into ${account}: ${notice}`);
    // The price is split: of 12,000, profit gets 4,000 and capital the 8,000 that the coffee had
    // cost. The shelf loses those 8,000.
    this.add({ [account]: PRICE, profit: PRICE - COST, capital: COST, stock: -COST });
  }

  private async withdraw(): Promise<void> {
    const [fund, account, amount] = [this.choose.of(FUNDS), this.choose.of(ACCOUNTS), this.drawAmount()];
    const notice = await this.application.withdraw(fund, amount, account);
    this.tell(`takes ${amount} of the ${fund} from ${account}: ${notice}`);
    // More than the fund holds isn't to be taken, so the book stays as it was. The account isn't
    // compared, and can fall below zero.
    if (amount > this.money[fund]) return;
    this.spend({ amount, adds: { [account]: -amount, [fund]: -amount } });
  }

  private spend(expense: Expense): void {
    this.add(expense.adds);
    this.expenses.push(expense);
  }

  private async deleteExpense(expense: Expense): Promise<void> {
    this.tell(`deletes ${expense.amount}: ${await this.application.deleteWithdrawal(expense.amount)}`);
    // One time in four the deletion is to be undone. If that succeeds, the expense stays in the
    // book; if it doesn't, it counts as deleted like the others.
    if (this.choose.number(4) === 0 && (await this.application.undoDeletion())) return;
    await this.lab.clock.jump(UNDO_MS);
    this.add(expense.adds, -1);
    this.expenses.splice(this.expenses.indexOf(expense), 1);
  }

  private async transfer(): Promise<void> {
    const [from, to, amount] = [this.choose.of(ACCOUNTS), this.choose.of(ACCOUNTS), this.drawAmount()];
    await this.application.moveByHand(from, "debit", amount);
    await this.application.moveByHand(to, "credit", amount);
    this.tell(`moves ${amount} from ${from} to ${to}`);
    // Two separate additions are needed because both accounts can be the same one. In a single
    // object the second amount would replace the first, and the account would seem to gain.
    this.add({ [from]: -amount });
    this.add({ [to]: amount });
  }

  private async borrow(): Promise<void> {
    const [owed, sign] = [3 * this.drawAmount(), this.choose.of([1, -1] as const)];
    // The amount was drawn just above, which raised the count, so each loan gets an id of its own.
    const id = `loan-${this.count}`;
    await this.application.borrow(owed, { id, name: id, direction: sign === 1 ? "charge" : "debt" });
    this.tell(`${sign === 1 ? "lends" : "borrows"} ${owed}: ${id}`);
    // The loan itself moves no money in the book. Accounts and funds change only with its
    // payments.
    this.loans.push({ id, sign, owed, payments: [] });
  }

  private async pay(loan: Loan): Promise<void> {
    const [amount, fund, account] = [this.drawAmount(loan.owed), this.choose.of(FUNDS), this.choose.of(ACCOUNTS)];
    const isPaid = await this.application.payDebt(amount, { debtId: loan.id, source: fund, walletId: account });
    this.tell(`${loan.id}: ${amount} are paid, ${fund}, ${account}: ${isPaid}`);
    const payment = { amount, fund, account };
    // Put in front, so that places in this list match those that the application is asked for, and
    // the first is the newest.
    loan.payments.unshift(payment);
    this.settle(loan, payment, amount);
  }

  /**
   * Books a change in what was paid. For a loan given, 4,000 paid add 4,000 to the account and the
   * fund; for one taken, they subtract them. A negative amount reverses a payment and raises what
   * is owed.
   */
  private settle(loan: Loan, { fund, account }: LoanPayment, amount: number): void {
    loan.owed -= amount;
    this.add({ [account]: loan.sign * amount, [fund]: loan.sign * amount });
  }

  private async correct(loan: Loan): Promise<void> {
    const [payment] = loan.payments;
    if (!payment) return;
    // The payment can grow by what is still owed. With 2,000 owed and 4,000 paid, the limit is
    // 6,000; a correction to 5,003 books the difference of 1,003 and leaves 997 owed.
    const amount = this.drawAmount(loan.owed + payment.amount);
    this.tell(`${loan.id}: it was ${amount}: ${await this.application.correctPayment(amount, loan.id)}`);
    this.settle(loan, payment, amount - payment.amount);
    payment.amount = amount;
  }

  private async takeBack(loan: Loan): Promise<void> {
    const place = this.choose.number(loan.payments.length);
    const isGone = await this.application.takeBackPayment(loan.id, place);
    const [payment] = loan.payments.splice(place, 1);
    this.tell(`${loan.id}: ${payment?.amount} weren't paid: ${isGone}`);
    if (payment) this.settle(loan, payment, -payment.amount);
  }

  /** Deletes a loan. What was paid of it stays paid. */
  private async deleteLoan(loan: Loan): Promise<void> {
    await this.application.deleteDebt(loan.id);
    this.tell(`deletes ${loan.id}`);
    this.loans.splice(this.loans.indexOf(loan), 1);
  }

  private async buy(): Promise<void> {
    const [quantity, isCredit] = [1 + this.choose.number(3), this.choose.number(2) === 0];
    await this.application.saveSupplier({ id: "sup", name: "Remates" });
    const { purchase, payable } = await this.application.createSupplierPurchase({
      supplierId: "sup",
      items: [{ ...coffee, quantity, unitCost: COST }],
      paymentStatus: isCredit ? "credit" : "paid",
    });
    const total = quantity * COST;
    this.tell(`buys for ${total}${isCredit ? " on credit" : ""}`);
    // Goods on credit only raise the stock. Two for 16,000 paid at once also take 16,000 from cash
    // and from capital.
    this.add({ stock: total, ...(!isCredit && { cash: -total, capital: -total }) });
    this.purchases.push({ record: purchase, payableId: payable?.id ?? "", total, owed: isCredit ? total : 0 });
  }

  /** Pays a supplier. Now and then that is more than is owed, which isn't taken. */
  private async paySupplier(purchase: Purchase): Promise<void> {
    // The tenfold amount is what can exceed the debt: 30,050 typed against 16,000 owed count as
    // 16,000 in the book, although the application gets the full 30,050.
    const typed = this.drawAmount() * this.choose.of([1, 10]);
    const amount = Math.min(typed, purchase.owed);
    await this.application.paySupplierPayable(purchase.payableId, { amount: typed });
    this.tell(`pays ${typed} of the ${purchase.owed} for the goods`);
    purchase.owed -= amount;
    this.add({ cash: -amount, capital: -amount });
  }

  /** Cancels a purchase, which stays where something was paid of it. */
  private async cancel(purchase: Purchase): Promise<void> {
    this.device.setOnline(true);
    // The purchase may have been made without a network, so it is sent before the cancellation is
    // asked for.
    await this.lab.send(this.device);
    // A refusal becomes the answer instead of failing the test. The book then keeps the purchase,
    // and the check after the step shows whether the application did too.
    const answer = await this.application.cancelSupplierPurchase(purchase.record).then(
      () => "done",
      (error: Error) => error.message,
    );
    this.tell(`takes a purchase for ${purchase.total} back: ${answer}`);
    if (answer !== "done") return;
    await this.lab.hear(this.device);
    const { total, payableId } = purchase;
    // Money comes back only for a purchase that was paid at once. One on credit just takes its
    // goods off the shelf.
    this.add({ stock: -total, ...(!payableId && { cash: total, capital: total }) });
    this.purchases.splice(this.purchases.indexOf(purchase), 1);
  }

  countDebts(): Record<string, number> {
    // Loans that are paid off are listed with 0, while deleted ones are missing.
    return Object.fromEntries(this.loans.map(({ id, owed }) => [id, owed]));
  }

  countPayables(): number {
    return this.purchases.reduce((sum, { owed }) => sum + owed, 0);
  }
}
