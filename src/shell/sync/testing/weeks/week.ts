import { expect, onTestFailed, onTestFinished } from "vitest";
import { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import type { PosSaleState } from "../../../../pos/sale/posSaleState";
import type { StartApplication } from "../buildApplication";
import type { Person } from "../counter";
import type { Device } from "../device";
import { byTransfer } from "../month/stories/wishes";
import { Shop } from "../shop";
import { type Deal, type Good, Notebook, type Payment } from "./notebook";

export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;

/** What every record of the store has. */
export const common = {
  storeId: "store",
  createdAt: "2026-01-05T08:00:00.000Z",
  updatedAt: "2026-01-05T08:00:00.000Z",
};

/** What somebody does. It returns that in words, or nothing where there is no occasion for it. */
export type Deed = (by: Person) => Promise<string | undefined>;
/** Deeds by their names, each with how often it comes beside the others. */
export type Deeds = Readonly<Record<string, readonly [times: number, deed: Deed]>>;

/** Returns the everyday deeds, and those of the others that somebody has switched on. */
export function switchOn(everyday: Deeds, others: Deeds, names: string): Deeds {
  const chosen = Object.entries(others).filter(([name]) => names.split(",").includes(name));
  return { ...everyday, ...Object.fromEntries(chosen) };
}

export const ways = {
  cash: {},
  card: { paymentMethod: "Tarjeta" },
  nequi: byTransfer("nequi"),
  bancolombia: byTransfer("bancolombia"),
} satisfies Record<string, Partial<PosSaleState>>;
export type Account = keyof typeof ways;

type Money = readonly Omit<Payment, "by">[];
interface Wish {
  kind?: Deal["kind"];
  chosen?: Partial<PosSaleState>;
  payments: Money;
}

/** People who work on the devices of a shop day after day, beside a notebook. */
export class Week {
  day = 0;
  /**
   * True for a restaurant. Its tables are served in the cloud, which doesn't tell the devices what that has changed.
   */
  isRestaurant = false;
  /** The device at which each person stands. */
  readonly places: Record<Person, Device>;

  private constructor(
    readonly shop: Shop,
    readonly notebook: Notebook,
    readonly choose: SeededChoice,
  ) {
    const [till, otherTill, phone] = shop.devices;
    this.places = { alma: phone, bea: till, ciro: otherTill, luis: otherTill };
  }

  static async open(
    startApplication: StartApplication,
    seed: number,
    { accounts, ...surroundings }: { accounts: readonly string[] } & Parameters<typeof Shop.open>[1],
  ): Promise<Week> {
    const shop = await Shop.open(startApplication, surroundings);
    onTestFinished(() => shop.close());
    onTestFailed(() => console.info(`SEEDS=${seed}\n${shop.diary.join("\n")}`));
    const week = new Week(shop, new Notebook(accounts), new SeededChoice(seed));
    for (const { application } of shop.devices) await application.openAsOwner();
    for (const account of ["cash", "nequi", "bancolombia"]) await week.at("alma").setUpAccount(account, 0);
    await shop.exchange();
    return week;
  }

  /** The application on the device at which this person stands. */
  at(person: Person) {
    const { application } = this.places[person];
    application.stand(person);
    return application;
  }

  pickOne<Item>(items: readonly Item[]): Item | undefined {
    return items.length > 0 ? this.choose.of(items) : undefined;
  }

  /** Charges goods, and writes them down. */
  async sell(by: Person, goods: readonly Good[], { kind, chosen = {}, payments }: Wish): Promise<Deal> {
    const units = goods.map(({ unit }) => unit);
    const { sold, ordered, notice } = await this.at(by).sellAs(units, chosen);
    const id = (sold ?? ordered)?.id ?? expect.fail(`what is there can't be charged. ${notice}`);
    return this.note(by, { id, orderId: ordered?.id, kind, goods }, payments);
  }

  note(by: Person, made: Pick<Deal, "id" | "goods"> & Partial<Deal>, payments: Money): Deal {
    const { orderId = "", kind = "sale" } = made;
    const deal: Deal = { ...made, orderId, kind, payments: [], day: this.day };
    this.notebook.deals.push(deal);
    for (const payment of payments) this.notebook.pay(deal, { ...payment, by });
    return deal;
  }

  /** Does one of the deeds, after which all books have to be right. */
  async doSomething(deeds: Deeds, by: Person): Promise<void> {
    const names = Object.entries(deeds).flatMap(([name, [times]]) => Array<string>(times).fill(name));
    const name = this.choose.of(names);
    const told = await deeds[name]?.[1](by).catch((error: Error) => {
      error.message = `Day ${this.day}, ${by}, ${name}: ${error.message}`;
      throw error;
    });
    if (told !== undefined) await this.compare(`${by}, ${name}: ${told}`);
  }

  /**
   * Tells everybody of the deed once there is a network. Then the owner's device shows what the notebook says, or all
   * devices do.
   */
  async compare(deed: string, devices: readonly Device[] = [this.places.alma]): Promise<void> {
    this.shop.diary.push(`Day ${this.day}, ${deed}`);
    if (this.shop.devices.some(({ isOnline }) => !isOnline)) return;
    await this.shop.exchange();
    if (this.isRestaurant) for (const { application } of devices) await application.loadLists();
    const differences = devices.flatMap((device) => this.notebook.findDifferences(device));
    if (differences.length > 0) expect.fail(`Day ${this.day}, ${deed}. But ${differences.join("; ")}`);
  }

  /** In the evening nothing waits to be sent, and all devices show the same. */
  async endDay(): Promise<void> {
    await this.compare("the evening", this.shop.devices);
    expect(await this.shop.countWaiting(), `What waits to be sent in the evening of day ${this.day}`).toBe(0);
  }

  /** Opens a drawer with the cash that lies before the person. */
  async openDrawer(person: Person): Promise<void> {
    await this.shop.exchange();
    const notice = await this.at(person).changeTurn(person, String(this.notebook.drawers[person]));
    expect(notice, `${person} opens the drawer on day ${this.day}`).toBe("Caja Abierta Exitosamente");
    await this.compare(`${person} opens the drawer`);
  }

  async closeDrawer(person: Person): Promise<void> {
    await this.shop.exchange();
    const notice = await this.at(person).changeTurn(person, String(this.notebook.drawers[person]));
    expect(notice, `${person} counts the drawer on day ${this.day}`).toBe("Caja cerrada exitosamente");
  }
}
