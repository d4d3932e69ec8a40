import { asInCloud } from "../../../../backend/asInCloud";
import { accountUid } from "../../../../backend/auth/samplePeople";
import { findRestaurant, type Restaurant } from "../../../../backend/restaurant/openRestaurant";
import { addRestaurantOrder } from "../../../../backend/restaurant/restaurantOrders";
import { SAMPLE_RESTAURANT_ID } from "../../../../backend/samples/restaurant/sampleRestaurant";
import { restaurantStaff } from "../../../../backend/samples/restaurant/staff";
import { toSampleId } from "../../../../backend/samples/sampleId";
import type { SeededChoice } from "../../../core/runtime/testing/seededChoice";
import { type KitchenLine, needsAllergyCheck } from "../../../restaurant/kitchen/kitchenLines";
import { type RestaurantOrder, wasTicketPrinted } from "../../../restaurant/orders/restaurantOrder";
import type { StartApplication } from "./buildApplication";
import type { Device } from "./device";
import { type Kitchen, OWNER, openKitchen } from "./openKitchen";

const [waiter, cook] = restaurantStaff;
const manager = { id: "fogon-owner", name: "Rosa" };

/** Where each cook stands. The bar reads its orders from the screen. */
const STATIONS = [
  ["cocina", "parrilla"],
  ["bar", "postres"],
];
const PAPERLESS = "bar";

const DISHES = ["Empanadas x 3", "Ajiaco santafereño", "Trucha al ajillo", "Limonada de coco", "Flan de café"];

/** More wouldn't fit on the first page. */
const MOST_ORDERS = 20;
const MOST_ROUNDS = 400;
const IDLE = "nothing is to be done";

const count = (counts: Map<string, number>, key: string, more = 1) => counts.set(key, (counts.get(key) ?? 0) + more);

/** A cook has nothing more to do with the others. */
const isInKitchen = ({ restaurantStatus }: RestaurantOrder) => ["received", "preparing"].includes(restaurantStatus);

interface BoardRow {
  status: string;
  lines: string[];
  tickets: string[];
  isPending: boolean;
}

/**
 * Two cooks, a waiter and a till. They do what their boards show, and remember none of it: what a board forgets is cooked twice.
 */
export class Evening {
  readonly diary: string[] = [];
  /** How often each dish of each order was put on the stove. */
  readonly cooked = new Map<string, number>();
  /** How many tickets lie at each station for each order. */
  readonly tickets = new Map<string, number>();
  /** What the guests wait for, by the note on their order. */
  readonly ordered: string[] = [];
  /** For each device the orders that it has shown as void, and the cloud too. */
  private readonly voided = new Map<string, Set<string>>();
  private orderCount = 0;

  private constructor(private readonly kitchen: Kitchen) {}

  static async open(startApplication: StartApplication): Promise<Evening> {
    const names = ["The stove's tablet", "The bar's tablet", "The waiter's phone", "The till"];
    const evening = new Evening(await openKitchen(startApplication, names));
    for (const device of evening.devices) await evening.begin(device);
    evening.countBegun();
    return evening;
  }

  get devices(): Device[] {
    return this.kitchen.devices;
  }

  close(): Promise<void> {
    return this.kitchen.close();
  }

  passMinutes(minutes: number): Promise<void> {
    return this.kitchen.clock.jump(minutes * 60_000);
  }

  /** What was on the stove before, and what needs no ticket any more. */
  private countBegun(): void {
    const [{ application }] = this.devices as [Device];
    for (const { id, items } of application.listRestaurantOrders().filter(isInKitchen)) {
      for (const { name, kitchen } of items) {
        if (["preparing", "ready"].includes(kitchen.status)) this.cooked.set(`${id} ${name}`, 1);
        const isDone = items.every(
          (line) => line.kitchen.stationId !== kitchen.stationId || line.kitchen.status === "ready",
        );
        if (isDone) this.tickets.set(`${id} ${kitchen.stationId}`, 1);
      }
    }
  }

  /** Some dishes, each once: a guest sends them from the menu, or one of the waiters for a table. */
  async order(choose: SeededChoice): Promise<string> {
    if (this.orderCount === MOST_ORDERS) return "nobody else is hungry";
    const id = `evening-${++this.orderCount}`;
    const first = choose.number(DISHES.length);
    const dishes = DISHES.slice(first, first + 1 + choose.number(3));
    const sender = this.devices[choose.of([2, 3, Number.NaN])];
    const outcome = sender
      ? await onBadLine(sender, choose, () => sender.application.sendTableOrder(id, dishes.map(toSampleId)))
      : await this.orderByMenu(id, dishes, choose.of(["delivery", "pickup"] as const));
    if (["sent", "kept"].includes(outcome)) this.ordered.push(id);
    return `${id} for ${dishes.join(", ")} is ${outcome} by ${sender?.name ?? "a guest"}`;
  }

  private orderByMenu(id: string, dishes: readonly string[], restaurantSource: "delivery" | "pickup"): Promise<string> {
    const lines = dishes.map((name) => ({ id: toSampleId(name), name, price: 20_000, quantity: 1 }));
    const details = { restaurantSource, orderNote: id };
    return this.inCloud((restaurant) => addRestaurantOrder(restaurant, { lines, details })).then(
      () => "sent",
      (error: Error) => error.message,
    );
  }

  /** The cook's next step, if the board shows any. */
  async cook(position: number, choose: SeededChoice): Promise<string> {
    const device = this.devices[position] as Device;
    const tasks = device.application
      .listRestaurantOrders()
      .filter(isInKitchen)
      .flatMap((order) => order.items.map((line) => ({ order, line })))
      .filter(
        ({ line: { kitchen } }) =>
          STATIONS[position]?.includes(kitchen.stationId) && ["held", "queued", "preparing"].includes(kitchen.status),
      );
    if (tasks.length === 0) return IDLE;
    const { order, line } = choose.of(tasks);
    const { stationId } = line.kitchen;
    if (stationId !== PAPERLESS && !wasTicketPrinted(order, stationId))
      return this.print(device, order, stationId, choose);
    const action = chooseStep(line, choose);
    const isDone = await device.application.cook(order.id, line.name, action);
    if (isDone && action === "start") count(this.cooked, `${order.id} ${line.name}`);
    return `${action} ${line.name} of ${order.id}: ${isDone || device.application.getLastNotice()}`;
  }

  /** Somebody in a hurry presses twice. */
  private async print({ application }: Device, { id }: RestaurantOrder, stationId: string, choose: SeededChoice) {
    const tickets = await application.printTicket(id, { stationId, presses: 1 + choose.number(2) });
    count(this.tickets, `${id} ${stationId}`, tickets.length);
    return `${tickets.length} tickets of ${id} for ${stationId}: ${application.getLastNotice()}`;
  }

  /** At the till a guest wants more, or leaves, or hears what ran out. */
  async correct(choose: SeededChoice, isOver = false): Promise<string> {
    const { application } = this.devices[3] as Device;
    const orders = application.listRestaurantOrders().filter(isInKitchen);
    const missing = orders.filter(({ items }) => items.some(({ kitchen }) => kitchen.status === "missing"));
    if (missing.length > 0) {
      const { id } = choose.of(missing);
      const isThereMore = choose.number(3) === 0;
      const isDone = await application.settleMissing(id, isThereMore);
      return `${isThereMore ? "finds more of" : "takes out"} what ran out in ${id}: ${isDone}`;
    }
    if (orders.length === 0 || isOver) return IDLE;
    const { id, items } = choose.of(orders);
    if (choose.number(3) > 0) {
      const { name, quantity } = choose.of(items);
      const correction = application.correctDish(id, name, quantity + 1, "Llegó alguien más");
      return `one more ${name} for ${id}: ${await correction.then(() => "yes", String)}`;
    }
    return `voids ${id}: ${await application.moveOrder(id, "canceled", "Se fueron")}`;
  }

  /** Opens the board for who works there. */
  private async begin(device: Device): Promise<void> {
    device.application.workAs([cook, cook, waiter][this.devices.indexOf(device)] ?? manager);
    await device.application.readOrders();
  }

  async restart(device: Device): Promise<void> {
    await device.application.keepOrders();
    device.restart();
    await device.application.openStore(SAMPLE_RESTAURANT_ID);
    await this.begin(device);
  }

  /** What the cloud has refused was read by somebody, and is over. */
  async synchronise({ application }: Device): Promise<string> {
    const outcome = await application.synchronise();
    for (const operation of await application.listWaiting()) {
      if (operation.status === "conflict") await application.giveUp(operation);
    }
    return `sends: ${JSON.stringify(outcome)}`;
  }

  /** All get a network, and cook what is left. */
  async settle(choose: SeededChoice): Promise<void> {
    for (const device of this.devices) device.setOnline(true);
    for (let round = 1; round <= MOST_ROUNDS; round++) {
      for (const device of this.devices) {
        await this.synchronise(device);
        await device.application.readOrders();
      }
      const steps = [await this.cook(0, choose), await this.cook(1, choose), await this.correct(choose, true)];
      this.diary.push(`at the end, ${steps.join(", and ")}`);
      if (steps.every((step) => step === IDLE)) return;
    }
    throw new Error("The kitchen never comes to an end.");
  }

  /** A voided dish never comes back on a board that has let it go. */
  async findReturned(): Promise<string[]> {
    const canceled = await this.inCloud(({ account, place }) =>
      account.find("orders", { storeId: place.storeId, restaurantStatus: "canceled" }).map(([id]) => id),
    );
    return this.devices.flatMap(({ name, application }) => {
      const open = new Set(
        application
          .listRestaurantOrders()
          .filter(isInKitchen)
          .map(({ id }) => id),
      );
      const before = this.voided.get(name) ?? new Set();
      this.voided.set(name, new Set(canceled.filter((id) => !open.has(id))));
      return [...before].filter((id) => open.has(id)).map((id) => `${id} is back on ${name}`);
    });
  }

  /** The notes of all orders that the kitchen has had since it was opened, also of those that were voided. */
  listOrders(): Promise<string[]> {
    return this.inCloud(({ account, place }) =>
      account
        .find("orders", { storeId: place.storeId, restaurantMode: true })
        // Above it may stand that the order was late.
        .map(([, { orderNote }]) => String(orderNote).split("\n").at(-1) ?? "")
        .filter((note) => note.startsWith("evening-")),
    );
  }

  /** How often each dish of the kitchen's orders was cooked, and how many tickets each of its stations has had. */
  countWork(): { dishes: Record<string, number>; tickets: Record<string, number> } {
    const [{ application }] = this.devices as [Device];
    const lines = application
      .listRestaurantOrders()
      .filter(isInKitchen)
      .flatMap(({ id, items }) => items.map(({ name, kitchen }) => ({ id, name, stationId: kitchen.stationId })));
    const dishes = lines.map(({ id, name }) => `${id} ${name}`);
    const stations = lines
      .filter(({ stationId }) => stationId !== PAPERLESS)
      .map(({ id, stationId }) => `${id} ${stationId}`);
    return { dishes: pick(this.cooked, dishes), tickets: pick(this.tickets, stations) };
  }

  /** What a device shows of all that goes on. */
  describeBoard({ application }: Device): Record<string, BoardRow> {
    return Object.fromEntries(application.listRestaurantOrders().map((order) => [order.id, describeRow(order)]));
  }

  private inCloud<Result>(work: (restaurant: Restaurant) => Result): Promise<Result> {
    const place = { ownerUid: accountUid(OWNER), storeId: SAMPLE_RESTAURANT_ID };
    return this.kitchen.backend.database.change(
      asInCloud((draft) => {
        const restaurant = findRestaurant(draft, place);
        if (!restaurant) throw new Error("The restaurant is gone.");
        return work(restaurant);
      }),
    );
  }
}

/** Now and then the cloud does what it is asked for, and its answer is lost on the way. */
export async function onBadLine(device: Device, choose: SeededChoice, work: () => Promise<string>): Promise<string> {
  if (!device.isOnline || choose.number(4) > 0) return work();
  let outcome = Promise.resolve("");
  await device.untilAnswerLost(choose.number(2), () => {
    outcome = work();
    return outcome;
  });
  return outcome;
}

const pick = (counts: ReadonlyMap<string, number>, keys: readonly string[]) =>
  Object.fromEntries(keys.map((key) => [key, counts.get(key) ?? 0]));

const describeRow = (order: RestaurantOrder): BoardRow => ({
  status: order.restaurantStatus,
  lines: order.items.map(({ name, kitchen }) => `${name}: ${kitchen.status} ${kitchen.revision}`),
  tickets: order.printedStations ?? [],
  isPending: order.restaurantOfflinePending,
});

function chooseStep(line: KitchenLine, choose: SeededChoice) {
  const { status } = line.kitchen;
  if (status === "held") return "fire";
  if (status === "preparing") return "ready";
  if (needsAllergyCheck(line)) return "acknowledge_allergy";
  return choose.number(12) === 0 ? "missing" : "start";
}
