import { accountUid } from "../../../../../backend/auth/samplePeople";
import { addSampleRestaurant, SAMPLE_RESTAURANT_ID } from "../../../../../backend/samples/restaurant/sampleRestaurant";
import { type Backend, startBackend } from "../../../../../backend/startBackend";
import { withStore } from "../../../../../backend/testing/storeData";
import { syncedCollections } from "../../../../core/backend/collectionSettings";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import type { StartApplication } from "../buildApplication";
import { Clock } from "../clock";
import { describeCloud } from "../cloudLists";
import { CONFIRMATION, Device } from "../device";
import type { StoreLists } from "../storeLists";

interface Place {
  owner: string;
  storeId: string;
}

const luis = { id: "luis", name: "Luis", role: "sales", storeId: "store" };
const SHOP: Place = { owner: "alma@quorvi.test", storeId: "store" };
const RESTAURANT: Place = { owner: "rosa@quorvi.test", storeId: SAMPLE_RESTAURANT_ID };
const MINUTE_MS = 60_000;
/** The limit for a test: a busy machine takes its time. */
export const LIMIT_MS = 240_000;
/** A change can wait for the one before it. */
const MOST_PASSES = 6;

export interface Row {
  id: string;
  [field: string]: unknown;
}

export interface LostAnswer {
  answer?: RegExp;
  /** How many such answers come through before one is lost. */
  passing?: number;
}

/** Two devices of one store, and its cloud. */
export class Lab {
  readonly devices: readonly [a: Device, b: Device];

  private constructor(
    private readonly backend: Backend,
    private readonly place: Place,
    readonly clock: Clock,
    readonly a: Device,
    readonly b: Device,
  ) {
    this.devices = [a, b];
  }

  static async open(startApplication: StartApplication, inventory: readonly InventoryProduct[] = []): Promise<Lab> {
    return Lab.openIn(SHOP, startApplication, (backend) =>
      withStore(backend, accountUid(SHOP.owner), (account) => {
        account.set("stores", SHOP.storeId, { id: SHOP.storeId, name: "La Esquina", cashierMode: true });
        account.set("profiles", luis.id, { ...luis, pinHash: "hash", securityMode: "pin4" });
        for (const product of inventory) account.set("inventory", product.id, { ...product });
      }),
    );
  }

  /** Opens a restaurant in the middle of an evening. */
  static openRestaurant(startApplication: StartApplication): Promise<Lab> {
    const email = RESTAURANT.owner;
    return Lab.openIn(RESTAURANT, startApplication, ({ database }) =>
      addSampleRestaurant(database, { uid: accountUid(email), name: "Rosa", email }),
    );
  }

  private static async openIn(
    place: Place,
    startApplication: StartApplication,
    fill: (backend: Backend) => Promise<void>,
  ): Promise<Lab> {
    const clock = new Clock();
    const backend = await startBackend({ port: 0 });
    await fill(backend);
    const open = async (name: string) => {
      const device = await Device.open({ name, startApplication, clock, fastMs: 0, backend });
      await begin(device, place);
      return device;
    };
    return new Lab(backend, place, clock, await open("A"), await open("B"));
  }

  async close(): Promise<void> {
    for (const device of this.devices) device.close();
    await this.backend.close();
    this.clock.stop();
  }

  restart(device: Device): Promise<void> {
    device.restart();
    return openStore(device, this.place);
  }

  /** Somebody clears the browser's site data, with all that waited, and signs in again. */
  beginAnew(device: Device): Promise<void> {
    device.fastMs = 0;
    device.setOnline(true);
    device.loseStorage();
    return begin(device, this.place);
  }

  /** The cloud takes what the device sends, and the device is switched off before it hears of it. */
  async sendUnheard(device: Device, { passing = 0, answer = CONFIRMATION }: LostAnswer = {}): Promise<void> {
    await device.untilAnswerLost(passing, () => sendOnce(device), answer);
    device.setOnline(false);
    await this.restart(device);
  }

  /** Sends what waits, as often as that helps, and finishes deletions that can't be taken back any more. */
  async send(device: Device): Promise<void> {
    const { application } = device;
    for (let pass = 1; pass <= MOST_PASSES; pass++) {
      await sendOnce(device);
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

  /** Both devices get the right time and a network, and exchange all there is. */
  async meet(): Promise<void> {
    await this.clock.jump(MINUTE_MS);
    for (const device of this.devices) {
      device.fastMs = 0;
      device.setOnline(true);
    }
    for (const device of [...this.devices, this.a]) await this.send(device);
    for (const device of this.devices) await this.hear(device);
  }

  /** Opens each page again, as after some hours, and reads its list as a whole. */
  async readAll(devices = this.devices as readonly Device[]): Promise<void> {
    await this.clock.jump(MINUTE_MS);
    for (const { application } of devices) {
      await application.loadLists(syncedCollections, { isWhole: true });
      await application.refreshImports();
    }
  }

  readCloud(collection: string): Promise<Row[]> {
    return withStore(this.backend, accountUid(this.place.owner), (account) =>
      account.list(collection).map(([id, record]) => ({ ...record, id })),
    );
  }

  edit<Result>(change: Parameters<typeof withStore<Result>>[2]): Promise<Result> {
    return withStore(this.backend, accountUid(this.place.owner), change);
  }

  /** The cloud's records, for comparison with what a device describes. */
  describeCloud(): Promise<StoreLists> {
    return describeCloud(this.backend, accountUid(this.place.owner));
  }
}

async function begin(device: Device, place: Place): Promise<void> {
  await device.application.signIn(place.owner);
  await openStore(device, place);
  await device.application.loadLists(syncedCollections);
  await device.application.loadProfiles(place.storeId);
}

async function openStore({ application }: Device, { storeId }: Place): Promise<void> {
  await application.openStore(storeId);
  await application.openAsOwner();
}

/** Sends all that waits, once. Chats don't wait behind the business. */
async function sendOnce({ application }: Device): Promise<void> {
  await application.synchronise();
  await application.sendChat();
}
