import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { vi } from "vitest";
import { accountUid } from "../../../../backend/auth/samplePeople";
import type { PlainRecord } from "../../../../backend/firestore/values";
import { type Backend, startBackend } from "../../../../backend/startBackend";
import { letDeviceIn } from "../../../../backend/testing/letDeviceIn";
import { withStore } from "../../../../backend/testing/storeData";
import type { Decision } from "../../../admin/approvals/decisions";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { StartApplication } from "./buildApplication";
import { Clock } from "./clock";
import { describeCloud } from "./cloudLists";
import type { Manner } from "./counter";
import { Device } from "./device";
import { type Deletion, type Delivery, Notebook, type Sale } from "./notebook";
import { Outsiders } from "./outsiders";
import { findSupply, type Good, products } from "./shelf";
import type { StoreLists } from "./storeLists";

const OWNER = "alma@quorvi.test";
const CASHIER = "cashier@quorvi.test";
const STORE_ID = "store";
const MINUTE_MS = 60_000;
const RECEIVED = [
  ...["Stock agregado", "Disponibilidad actualizada"],
  "Producto compuesto ingresado; sus componentes se actualizaron.",
];
const TAKEN_BACK = ["Stock restaurado", "Disponibilidad restaurada"];
/** In an evening without a lost connection each device needs two or three. */
const MOST_EVENING_ROUNDS = 8;

/** One store: its cloud, its devices, and the notebook under the counter. */
export class Shop {
  readonly notebook = new Notebook();
  /** What happened, for whoever looks for the reason of a failure. */
  readonly diary: string[] = [];

  /** What can still be taken back, by the devices' names. */
  private readonly justReceived = new Map<string, Delivery>();

  private constructor(
    private backend: Backend,
    private readonly folder: string,
    readonly clock: Clock,
    private readonly startApplication: StartApplication,
    readonly devices: readonly [till: Device, otherTill: Device, ownersBrowser: Device],
  ) {}

  static async open(
    startApplication: StartApplication,
    {
      onShelf = products,
      opensAt,
      settings = {},
    }: { onShelf?: readonly InventoryProduct[]; opensAt?: Date; settings?: PlainRecord } = {},
  ): Promise<Shop> {
    const clock = new Clock(opensAt);
    const folder = await mkdtemp(join(tmpdir(), "quorvi-shop-"));
    const backend = await startBackend({ port: 0, dataDir: folder });
    await withStore(backend, accountUid(OWNER), (account) => {
      account.set("stores", STORE_ID, { id: STORE_ID, name: "La Esquina", cashierMode: true, ...settings });
      for (const product of onShelf) account.set("inventory", product.id, { ...product });
    });
    const open = async (name: string, fastMinutes: number) => {
      const fastMs = fastMinutes * MINUTE_MS;
      const device = await Device.open({ name, startApplication, clock, fastMs, backend });
      await device.application.signIn(OWNER);
      await device.application.openStore(STORE_ID);
      await device.application.loadLists();
      return device;
    };
    const devices = [await open("Till 1", 0), await open("Till 2", -7), await open("The owner's browser", 4)] as const;
    return new Shop(backend, folder, clock, startApplication, devices);
  }

  /** A device of somebody's own, on which they may sell and nothing else. Their sales are under the name of the till's profile. */
  async hireCashier(): Promise<Device> {
    const { backend, clock, startApplication } = this;
    const device = await Device.open({ name: "The cashier's phone", startApplication, clock, fastMs: 0, backend });
    const [ownerUid, deviceUid] = [accountUid(OWNER), accountUid(CASHIER)];
    const profile = { id: "alma", storeId: STORE_ID, role: "sales", permissions: [] };
    await letDeviceIn(backend, { ownerUid, deviceUid, storeId: STORE_ID, profile });
    await device.application.signIn(CASHIER);
    await device.application.openStore(STORE_ID, ownerUid);
    await device.application.loadLists();
    return device;
  }

  /** Whoever deals with the store's cloud, and has no device of it. */
  openToOutsiders(): Outsiders {
    return new Outsiders(this.backend.database, OWNER, STORE_ID);
  }

  async close(): Promise<void> {
    for (const device of this.devices) device.close();
    await this.backend.close();
    await rm(this.folder, { recursive: true });
    this.clock.stop();
  }

  async restartCloud(): Promise<void> {
    const port = Number(new URL(this.backend.url).port);
    await this.backend.close();
    this.backend = await startBackend({ port, dataDir: this.folder });
  }

  async restartDevice(device: Device): Promise<void> {
    device.restart();
    await device.application.openStore(STORE_ID);
  }

  /** Everybody sends what waits, and hears what the others did. */
  async exchange(): Promise<void> {
    for (const { application } of this.devices) await application.synchronise();
    for (const { application } of this.devices) await application.readCloud();
  }

  async sell(device: Device, goods: readonly Good[], manner: Manner): Promise<Sale | undefined> {
    const units = goods.map(({ unit }) => unit);
    const record = await device.application.sell(units, manner);
    if (!record) return undefined;
    const sale = { id: record.id, goods, isVoid: false, debt: manner === "on credit" ? record.total : undefined };
    this.notebook.sales.push(sale);
    return sale;
  }

  async voidSale({ application }: Device, sale: Sale): Promise<string> {
    const answer = await application.voidSale(sale.id);
    sale.isVoid ||= answer === "void";
    // Whoever is refused without a network knows no more than before.
    if (answer !== "refused") sale.isVoidUnclear = answer === "unclear";
    return answer;
  }

  /** Makes it a sale of these goods. Without an answer the same change is asked for again, before any other. */
  async editSale({ name, isOnline, application }: Device, sale: Sale, goods: readonly Good[]): Promise<string> {
    const change = sale.change ?? { deviceName: name, goods };
    const units = goods.map(({ unit }) => unit);
    const answer = await (sale.change ? application.repeatEdit() : application.editSale(sale.id, units));
    if (answer === "changed") sale.goods = change.goods;
    // Asked again without a network, it stays open whether the cloud has it.
    const isOpen = answer === "unanswered" || (sale.change !== undefined && !isOnline);
    sale.change = isOpen ? change : undefined;
    return answer;
  }

  /** A cashier asks to have a sale deleted. False while nobody knows whether the administrators have heard of it. */
  async askToDelete({ application }: Device, sale: Sale): Promise<boolean> {
    const requestId = `deletion-of-${sale.id}`;
    sale.deletion = { requestId, isAsked: await application.askToDelete(sale.id, requestId) };
    return sale.deletion.isAsked;
  }

  /** Administrators who look at the same request have the same to say to it, now and later. */
  async answer(devices: readonly Device[], requestId: string, opinion: Decision): Promise<string> {
    const { decisions } = this.notebook;
    const decision = decisions.get(requestId) ?? opinion;
    decisions.set(requestId, decision);
    const answers = devices.map(async ({ name, application }) => {
      return `${name}: ${await application.answerRequest(requestId, decision, name)}`;
    });
    const heard = (await Promise.all(answers)).join(", and at the same moment ");
    if (heard.includes("Autorizacion aprobada")) this.notebook.carriedOut.add(requestId);
    // The sale was corrected after somebody had asked for its deletion: it stays.
    else if (heard.includes("ya no es la que pidieron cambiar")) decisions.set(requestId, "rejected");
    return `${requestId} is ${decision} by ${heard}`;
  }

  /** The owner puts new units on the shelf. False while nobody knows whether the cloud has heard of them. */
  receive(good: Good, quantity: number): Promise<boolean> {
    const { deliveries } = this.notebook;
    const delivery = {
      id: `delivery-${deliveries.length + 1}`,
      good,
      quantity,
      isRecorded: false,
      cameAt: new Date().toISOString(),
    };
    deliveries.push(delivery);
    return this.record(delivery);
  }

  /** Gives how many lie there. Nobody counts where it is open what has left the shelf. */
  async countShelf({ application }: Device, place: string, found: number): Promise<number | undefined> {
    const { notebook, clock } = this;
    const stock = notebook.describe().stock[place] ?? 0;
    if (stock < 0 || notebook.isUnclear(place)) return undefined;
    // Clocks aren't so exact that the device could tell which of two things in one minute was the later one.
    await clock.jump(MINUTE_MS);
    const itemId = place.includes("/") ? `component:${place.replace("/", ":")}` : place;
    // What matches isn't corrected: a unit that nobody knew of can hide a sale that this device hasn't heard of.
    const isMatch = application.countShelf(itemId, stock + found) === 0;
    const surplus = isMatch ? found + 1 : found;
    if (isMatch) application.countShelf(itemId, stock + surplus);
    notebook.found.set(place, (notebook.found.get(place) ?? 0) + surplus);
    await clock.jump(MINUTE_MS);
    return stock + surplus;
  }

  /** On any device, with a network or without. */
  async receiveGoods({ name, application }: Device, good: Good, quantity: number, price?: number): Promise<string> {
    const notice = await application.receiveGoods(good.unit, quantity, price);
    if (!RECEIVED.includes(notice)) return notice;
    const delivery = { id: "", good, quantity, isRecorded: true };
    this.notebook.deliveries.push(delivery);
    this.justReceived.set(name, delivery);
    return notice;
  }

  /** What a supplier brings to any device, with a network or without. */
  async buyGoods({ application }: Device, good: Good, quantity: number): Promise<void> {
    const { productId, variantId } = good.unit;
    const items = [{ productId, variantId, quantity, unitCost: 1_000 }];
    await application.createSupplierPurchase({ supplierId: "supplier", items });
    this.notebook.deliveries.push({ id: "", good, quantity, isRecorded: true });
  }

  /** Only what still lies there. */
  async takeBackGoods({ name, application }: Device): Promise<string> {
    const delivery = this.justReceived.get(name);
    if (delivery && this.notebook.hasTooFew(Array(delivery.quantity).fill(delivery.good))) return "some of it is sold";
    const notice = await application.takeBackGoods();
    if (delivery && TAKEN_BACK.includes(notice)) delivery.quantity = 0;
    return notice;
  }

  /** The owner sells it no more. Tills that haven't heard of it do. */
  takeOffList(productId: string): Promise<boolean> {
    const deletion = { productId, isRecorded: false };
    this.notebook.deletions.push(deletion);
    return this.record(deletion);
  }

  private async record(change: Delivery | Deletion): Promise<boolean> {
    const [, , { application }] = this.devices;
    const recording =
      "productId" in change
        ? application.deleteProduct(change.productId)
        : application.receiveStock(change.good.unit, change.quantity, change.id, change.cameAt);
    change.isRecorded = await recording.then(
      () => true,
      () => false,
    );
    return change.isRecorded;
  }

  /** In the evening everybody has a network, and sends until nothing waits. What the cloud refused for want of units gets them. */
  async settle(): Promise<void> {
    for (const device of this.devices) device.setOnline(true);
    for (const { application } of this.devices) await application.closeCount();
    for (const device of this.devices) await this.clearUpEdit(device);
    await this.clearUpVoids();
    // A turn whose answer got lost shows to whoever presses again.
    for (const { application } of this.devices) {
      await application.changeTurn("alma", "50000");
      await application.changeTurn("luis", "50000");
    }
    for (let round = 1; round <= MOST_EVENING_ROUNDS && (await this.countWaiting()) > 0; round++) {
      for (const change of this.listUnrecorded()) await this.record(change);
      for (const device of this.devices) await this.sendAll(device);
    }
    await this.answerAll();
    for (const { application } of this.devices) await application.readCloud();
  }

  private async clearUpEdit(device: Device): Promise<void> {
    const sale = this.notebook.sales.find(({ change }) => change?.deviceName === device.name);
    if (sale) this.diary.push(`${device.name} changes ${sale.id} after all: ${await this.editSale(device, sale, [])}`);
  }

  private async clearUpVoids(): Promise<void> {
    const [, , browser] = this.devices;
    // Where it was offline until now, the SDK takes a moment to notice its network.
    await vi.waitFor(() => browser.application.readCloud(), { timeout: 30_000 });
    for (const sale of this.notebook.sales) if (sale.isVoidUnclear) await this.voidSale(browser, sale);
  }

  /** Nobody goes home while a request waits. */
  private async answerAll(): Promise<void> {
    const [, , browser] = this.devices;
    await browser.application.readCloud();
    for (const sale of this.notebook.sales) if (sale.deletion?.isAsked === false) await this.askToDelete(browser, sale);
    for (const { id, type } of browser.application.listRequests()) {
      // The turn for which somebody wanted another base has begun by now.
      if (type === "cash_base_difference") this.notebook.decisions.delete(id);
      this.diary.push(await this.answer([browser], id, type === "cash_base_difference" ? "rejected" : "approved"));
    }
  }

  async countWaiting(): Promise<number> {
    const waiting = await Promise.all(this.devices.map(({ application }) => application.listWaiting()));
    return waiting.flat().length + this.listUnrecorded().length;
  }

  /** The cloud also refuses units for a code that it hears of only with what a device still has to send. */
  private listUnrecorded(): (Delivery | Deletion)[] {
    const { deliveries, deletions } = this.notebook;
    return [...deliveries, ...deletions].filter(({ isRecorded }) => !isRecorded);
  }

  private async sendAll({ name, application }: Device): Promise<void> {
    this.diary.push(`${name} sends in the evening: ${JSON.stringify(await application.synchronise())}`);
    const waiting = await application.listWaiting();
    for (const refused of waiting.filter(({ status }) => status === "conflict")) {
      this.diary.push(`${name} was refused ${refused.entityId}: ${refused.lastError}`);
      const sale = this.notebook.sales.find(({ id }) => id === refused.entityId);
      const lacking = refused.operationType === "cancel" ? [] : (sale?.goods ?? []);
      for (const good of lacking) await this.receive(findSupply(good), 1);
      await application.settleRefused(refused);
      // Another device has set the price meanwhile. The units are there all the same.
      const delivery = this.notebook.deliveries.find(({ id }) => id === refused.clientMutationId);
      if (delivery) delivery.isRecorded = false;
    }
  }

  readCloud(): Promise<StoreLists> {
    return describeCloud(this.backend, accountUid(OWNER));
  }
}
