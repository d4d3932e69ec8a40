import { expect } from "vitest";
import type { PlainRecord } from "../../../../../backend/firestore/values";
import { restaurantAccountFunctions } from "../../../../../backend/functions/restaurantAccounts";
import { restaurantDeliveryFunctions } from "../../../../../backend/functions/restaurantDelivery";
import { restaurantMenuFunctions } from "../../../../../backend/functions/restaurantMenu";
import { restaurantOrderFunctions } from "../../../../../backend/functions/restaurantOrders";
import { restaurantShiftFunctions } from "../../../../../backend/functions/restaurantShifts";
import { restaurantTableFunctions } from "../../../../../backend/functions/restaurantTables";
import { sum } from "../../../../core/rules/rounding";
import type { CashMovement, PayOutPurpose } from "../../../../restaurant/account/cashShift";
import type { RestaurantAccount } from "../../../../restaurant/account/restaurantAccount";
import { findRestaurantStaffPreset } from "../../../../restaurant/staff/staffPresets";
import type { Person } from "../counter";
import type { Outsiders } from "../outsiders";
import type { Deal } from "./notebook";
import { common, type Week } from "./week";

const functions = {
  ...restaurantAccountFunctions,
  ...restaurantDeliveryFunctions,
  ...restaurantMenuFunctions,
  ...restaurantOrderFunctions,
  ...restaurantShiftFunctions,
  ...restaurantTableFunctions,
};
const jobs: Record<Person, string> = { alma: "admin", bea: "waiter", ciro: "cashier", luis: "kitchen" };
/** The accounts of the finances, by the ways in which guests pay. */
const accounts = { cash: "cash", card: "card", transfer: "transfer_general" };

/** What a guest hands over in each way. */
type Paid = Partial<Record<keyof typeof accounts, number>>;

/** The staff of a restaurant, who work on devices of their own. */
export class RestaurantStaff {
  private requestCount = 0;

  private constructor(
    private readonly week: Week,
    private readonly outsiders: Outsiders,
  ) {}

  static async hire(week: Week, outsiders: Outsiders): Promise<RestaurantStaff> {
    week.isRestaurant = true;
    await outsiders.change((account) => {
      for (const [id, job] of Object.entries(jobs)) {
        const { role = "sales", permissions = [] } = findRestaurantStaffPreset(job) ?? {};
        const profile = { ...common, name: id, role, isOwner: id === "alma", permissions: [...permissions] };
        account.set("profiles", id, profile);
      }
    });
    return new RestaurantStaff(week, outsiders);
  }

  ask(person: Person, name: string, request: PlainRecord): Promise<PlainRecord> {
    const key = `request-${++this.requestCount}`;
    const signed = { profileId: person, idempotencyKey: key, actionId: key, ...request };
    return this.outsiders.askAsStore(functions, name, signed);
  }

  readOrder(orderId: string): Promise<PlainRecord & { account: RestaurantAccount }> {
    return this.outsiders.change((account) => account.get("orders", orderId) as never);
  }

  listOrders(): Deal[] {
    return this.week.notebook.deals.filter(({ kind }) => kind === "work");
  }

  async cook({ id: orderId }: Deal): Promise<void> {
    for (const action of ["start", "ready"])
      await this.ask("luis", "restaurantOrderUpdateTicket", { orderId, action, stationId: "all", courseId: "" });
    await this.ask("luis", "restaurantOrderUpdateStatus", { orderId, nextStatus: "ready" });
  }

  /** Takes the money of everybody who owes some. What they pay beyond that is a tip. Returns the payments' ids. */
  async takeMoney(order: Deal, choosePayment: (balanceDue: number) => Paid): Promise<string[]> {
    const { account } = await this.readOrder(order.id);
    const paid: string[] = [];
    for (const { id: checkId, balanceDue } of account.checks) {
      if (!balanceDue) continue;
      const breakdown = Object.entries(choosePayment(balanceDue))
        .map(([method, amount]) => ({ method, amount }))
        .filter(({ amount }) => amount > 0);
      const tipAmount = sum(breakdown.map(({ amount }) => amount)) - balanceDue;
      const { saleId } = await this.ask("ciro", "restaurantAccountRecordPayment", {
        orderId: order.id,
        checkId,
        breakdown,
        tipAccepted: tipAmount > 0,
        tipAmount,
        settleViaPos: true,
      });
      for (const { method, amount } of breakdown)
        this.week.notebook.pay(order, { account: accounts[method as keyof Paid], amount, by: "ciro" });
      paid.push(String(saleId).replace("restaurant-", ""));
    }
    return paid;
  }

  /** Hands out cash, for the reason that the cashier types. */
  payOut(purpose: PayOutPurpose, amount: number, reason: string): Promise<PlainRecord> {
    return this.moveCash({ movementType: "pay_out", purpose, amount, reason });
  }

  moveCash(movement: CashMovement): Promise<PlainRecord> {
    return this.ask("ciro", "restaurantShiftRecordCashMovement", { ...movement });
  }

  /** The restaurant's shift and the cashier's turn begin with the same drawer. */
  async openDrawer(): Promise<void> {
    await this.ask("ciro", "restaurantShiftOpen", { openingCash: this.week.notebook.drawers.ciro });
    await this.week.openDrawer("ciro");
  }

  /** Once everybody has paid, the drawer holds what the restaurant expects. */
  async closeDrawer(): Promise<void> {
    const { shift } = (await this.ask("ciro", "restaurantShiftGetCurrent", {})) as { shift: PlainRecord };
    const countedCash = this.week.notebook.drawers.ciro;
    expect(shift.expectedCash, `the restaurant's drawer on day ${this.week.day}`).toBe(countedCash);
    await this.ask("ciro", "restaurantShiftClose", { expectedRevision: shift.revision, countedCash });
    await this.week.closeDrawer("ciro");
  }
}
