import { expect } from "vitest";
import type { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import type { Device } from "../device";
import type { Outsiders } from "../outsiders";
import type { Shop } from "../shop";
import { type Entry, Ledger } from "./ledger";

/** A piece of the month. Each step returns what it has changed, and other things can happen before the next one. */
export type Story = (desk: Desk) => AsyncGenerator<Entry>;

const LONGEST_PAUSE_HOURS = 12;
/** A change can wait for the one before it. */
const MOST_PASSES = 6;
const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

/** A shop with a till, and a phone that has no network for days. */
export class Month {
  readonly ledger = new Ledger();
  /** Stories that go on in the next year. */
  private readonly interrupted: { desk: Desk; steps: AsyncGenerator<Entry> }[] = [];
  readonly outsiders: Outsiders;
  private readonly devices: readonly [till: Device, phone: Device];

  constructor(
    readonly shop: Shop,
    private readonly choose: SeededChoice,
  ) {
    const [till, phone] = shop.devices;
    this.devices = [till, phone];
    this.outsiders = shop.openToOutsiders();
  }

  static async begin(shop: Shop, choose: SeededChoice, stockValue: number): Promise<Month> {
    const month = new Month(shop, choose);
    await month.outsiders.connectCarriers();
    for (const { application } of month.devices) await application.openAsOwner();
    const [{ application }] = month.devices;
    await application.setUpAccount("nequi", 200_000);
    await application.setUpAccount("bancolombia", 0);
    await application.setUpAccount("cash", 70_000);
    const opening = { nequi: 200_000, cash: 70_000 };
    const what = "One of the accounts had 200,000 before, and 70,000 were in cash";
    month.ledger.note({
      what,
      adds: { ...opening, capital: 270_000 },
      staysOpen: { ...opening, outdatedOpenings: 270_000 },
    });
    month.ledger.note({ what: "The shelf", adds: { stock: stockValue } });
    await month.openDrawer();
    return month;
  }

  private async openDrawer(): Promise<void> {
    const application = await new Desk(this).online();
    expect(await application.changeTurn("alma", "50000")).toBe("Caja Abierta Exitosamente");
    this.ledger.note({ what: "50,000 lie in the drawer", adds: { drawer: 50_000 } });
    await this.meet();
  }

  /** Tells the stories to their end, or to that of the year, with their steps mixed. */
  async live(stories: readonly Story[]): Promise<void> {
    const begun = stories.map((story) => {
      const desk = new Desk(this);
      return { desk, steps: story(desk) };
    });
    const open = [...this.interrupted.splice(0), ...begun];
    while (open.length > 0) {
      await this.shop.clock.jump(this.choose.number(LONGEST_PAUSE_HOURS) * HOUR_MS + MINUTE_MS);
      if (this.choose.number(6) === 0) await this.changeDevice();
      const story = this.choose.of(open);
      const { done, value } = await story.steps.next();
      // A device with a network hears of changes within a second.
      if (story.desk.device?.isOnline) await story.desk.device.application.readCloud();
      if (!done) this.note(value, story.desk);
      if (done || value.staysOpen) open.splice(open.indexOf(story), 1);
      if (!done && value.staysOpen) this.interrupted.push(story);
    }
  }

  /** Closes the year's books in the middle of a turn. */
  async closeYear(): Promise<void> {
    await this.meet();
    const application = await new Desk(this).online();
    expect(await application.closeYear()).toBe("Año cerrado y datos reseteados.");
    this.ledger.closeYear();
    this.shop.diary.push("The year is closed");
    // The clocks of devices are some minutes apart: what one of them is paid right then can be of either year.
    await this.shop.clock.jump(HOUR_MS);
    await this.meet();
  }

  /** What lies in the drawer is what should be there. */
  async closeDrawer(): Promise<void> {
    const application = await new Desk(this).online();
    const { drawer } = this.ledger.sum();
    expect(await application.changeTurn("alma", String(drawer))).toBe("Caja cerrada exitosamente");
  }

  private note(entry: Entry, desk: Desk): void {
    const { device } = desk;
    this.ledger.note(entry, desk);
    this.shop.diary.push(`${device?.name}: ${entry.what} ${JSON.stringify(entry.adds)}`);
  }

  /** The phone is taken along to where there is no network, or comes back. Either device can have been closed. */
  private async changeDevice(): Promise<void> {
    const [, phone] = this.devices;
    const device = this.pickDevice();
    if (this.choose.number(3) === 0 && device.isOnline) {
      await this.shop.restartDevice(device);
      await device.application.openAsOwner();
      this.shop.diary.push(`${device.name} restarts`);
    } else {
      phone.setOnline(!phone.isOnline);
      this.shop.diary.push(`${phone.name} is ${phone.isOnline ? "online" : "offline"}`);
    }
  }

  /** Picks a device for the next step. Mostly people stay where they are. */
  pickDevice(last?: Device): Device {
    return last && this.choose.number(4) > 0 ? last : this.choose.of(this.devices);
  }

  /**
   * Gives both devices a network for a moment. They hear of all that has happened, and show what the accountant has
   * written.
   */
  async meet(): Promise<void> {
    await this.shop.clock.jump(MINUTE_MS);
    const wereOnline = this.devices.map(({ isOnline }) => isOnline);
    for (const device of this.devices) device.setOnline(true);
    await this.synchronise(this.devices);
    const expected = { ...this.ledger.sum(), transfer_general: 0, forPurchases: 0, difference: 0 };
    for (const { name, application } of this.devices) {
      expect(application.readMoney(), name).toEqual(expected);
      expect(expected, `${name} at first`).toMatchObject(await application.readFirstMoney());
    }
    this.shop.diary.push("Both devices have heard of all that, and agree");
    for (const [place, device] of this.devices.entries()) device.setOnline(wereOnline[place] ?? true);
  }

  async synchronise(devices: readonly Device[]): Promise<void> {
    for (const device of devices) {
      // What the cloud has by then is sent a second time.
      if (this.choose.number(4) === 0 && (await device.application.listWaiting()).length > 0) {
        device.loseNextConfirmation();
        this.shop.diary.push(`${device.name} doesn't hear that what it sends has arrived`);
      }
      await sendAll(device);
    }
    for (const { application } of devices) {
      await application.readCloud();
      await application.readStore();
      await application.synchroniseDebts();
    }
  }
}

async function sendAll({ name, application }: Device): Promise<void> {
  const listWaiting = async () =>
    (await application.listWaiting()).map(({ entityType, lastError }) => [entityType, lastError]);
  await application.synchronise();
  for (let pass = 2; pass <= MOST_PASSES && (await listWaiting()).length > 0; pass++) await application.synchronise();
  expect(await listWaiting(), `${name} sends`).toEqual([]);
  await application.finishDeletions();
  await application.synchroniseDebts();
}

/** Where the people of one story stand. */
export class Desk {
  device: Device | undefined;

  constructor(private readonly month: Month) {}

  get outsiders() {
    return this.month.outsiders;
  }

  /** Returns the application on any device, which has heard of the story by then. */
  async anywhere() {
    const device = this.month.pickDevice(this.device);
    if (this.device && this.device !== device) await this.month.meet();
    this.device = device;
    return device.application;
  }

  /** Returns the application on any device, with a network or without, once the cloud has what happened before. */
  async onceSent() {
    await this.month.meet();
    return this.anywhere();
  }

  /** Returns the application on any device, with a network. */
  async online() {
    const device = this.month.pickDevice(this.device);
    device.setOnline(true);
    if (this.device && this.device !== device) await this.month.meet();
    else await this.month.synchronise([device]);
    this.device = device;
    return device.application;
  }
}
