import { accountUid } from "../../../../backend/auth/samplePeople";
import { type Backend, startBackend } from "../../../../backend/startBackend";
import { withStore } from "../../../../backend/testing/storeData";
import { syncedCollections } from "../../../core/backend/collectionSettings";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { StartApplication } from "../testing/buildApplication";
import { Clock } from "../testing/clock";
import { describeCloud } from "../testing/cloudLists";
import { CONFIRMATION, Device } from "../testing/device";
import type { StoreLists } from "../testing/storeLists";

const OWNER = "alma@quorvi.test";
const STORE_ID = "store";
const MINUTE_MS = 60_000;
/** A change can wait for the one before it. */
const MOST_PASSES = 6;

export interface Row {
  id: string;
  [field: string]: unknown;
}

/** Two devices of one store, and its cloud. */
export class Lab {
  readonly devices: readonly [a: Device, b: Device];

  private constructor(
    private readonly backend: Backend,
    readonly clock: Clock,
    readonly a: Device,
    readonly b: Device,
  ) {
    this.devices = [a, b];
  }

  static async open(startApplication: StartApplication, inventory: readonly InventoryProduct[] = []): Promise<Lab> {
    const clock = new Clock();
    const backend = await startBackend({ port: 0 });
    await withStore(backend, accountUid(OWNER), (account) => {
      account.set("stores", STORE_ID, { id: STORE_ID, name: "La Esquina", cashierMode: true });
      for (const product of inventory) account.set("inventory", product.id, { ...product });
    });
    const open = async (name: string) => {
      const device = await Device.open({ name, startApplication, clock, fastMs: 0, backend });
      await device.application.signIn(OWNER);
      await openStore(device);
      await device.application.loadLists(syncedCollections);
      return device;
    };
    return new Lab(backend, clock, await open("A"), await open("B"));
  }

  async close(): Promise<void> {
    for (const device of this.devices) device.close();
    await this.backend.close();
    this.clock.stop();
  }

  restart(device: Device): Promise<void> {
    device.restart();
    return openStore(device);
  }

  /** The cloud takes what the device sends, and the device is switched off before it hears of it. */
  async sendUnheard(device: Device): Promise<void> {
    await device.untilAnswerLost(0, () => device.application.synchronise(), CONFIRMATION);
    device.setOnline(false);
    await this.restart(device);
  }

  /** Sends what waits, as often as that helps, and finishes deletions that can't be taken back any more. */
  async send({ application }: Device): Promise<void> {
    for (let pass = 1; pass <= MOST_PASSES; pass++) {
      await application.synchronise();
      if ((await application.listWaiting()).every(({ status }) => status === "conflict")) break;
    }
    await application.finishDeletions();
  }

  /** The device hears what the other did. */
  async hear({ application }: Device): Promise<void> {
    await this.clock.jump(MINUTE_MS);
    await application.readCloud();
    await application.refreshImports();
  }

  /** Both have a network, and exchange all there is. */
  async meet(): Promise<void> {
    await this.clock.jump(MINUTE_MS);
    for (const device of this.devices) device.setOnline(true);
    for (const device of [...this.devices, this.a]) await this.send(device);
    for (const device of this.devices) await this.hear(device);
  }

  /** As after some hours: each page is opened again, and reads its list as a whole. */
  async readAll(devices = this.devices as readonly Device[]): Promise<void> {
    await this.clock.jump(MINUTE_MS);
    for (const { application } of devices) {
      await application.loadLists(syncedCollections, { isWhole: true });
      await application.refreshImports();
    }
  }

  readCloud(collection: string): Promise<Row[]> {
    return withStore(this.backend, accountUid(OWNER), (account) =>
      account.list(collection).map(([id, record]) => ({ ...record, id })),
    );
  }

  /** For comparison with what a device describes. */
  describeCloud(): Promise<StoreLists> {
    return describeCloud(this.backend, accountUid(OWNER));
  }
}

async function openStore({ application }: Device): Promise<void> {
  await application.openStore(STORE_ID);
  await application.openAsOwner();
}
