import { SeededChoice } from "../../../core/runtime/testing/seededChoice";
import type { Device } from "./device";
import { findSupply, goods, seasonalIds } from "./shelf";
import type { Shop } from "./shop";

/** Something that happens in a store, and tells what became of it. */
type Happening = (shop: Shop, choose: SeededChoice) => Promise<string>;

/** How often each happens in comparison. */
const HAPPENINGS = new Map<Happening, number>([
  [sellSomething, 40],
  [payDebt, 6],
  [voidSale, 6],
  [editSale, 8],
  [changeTurn, 8],
  [changeCashiersTurn, 10],
  [askToDelete, 3],
  [chooseDate, 4],
  [answerRequest, 6],
  [receiveStock, 8],
  [editProduct, 6],
  [countShelf, 8],
  [closeCount, 5],
  [receiveGoods, 8],
  [takeBackGoods, 4],
  [buyGoods, 6],
  [takeOffList, 2],
  [(shop, choose) => send(choose.of(shop.devices)), 14],
  [sendAtTheSameMoment, 4],
  [readCloud, 8],
  [changeNetwork, 6],
  [sendOnBadLine, 3],
  [loseNextConfirmation, 5],
  [restartDevice, 4],
  [restartWhileSending, 3],
  [restartCloud, 2],
]);

const LONGEST_PAUSE_MINUTES = 30;

/** The same for the same seed. */
export async function playDay(shop: Shop, { seed, steps }: { seed: number; steps: number }): Promise<void> {
  const choose = new SeededChoice(seed);
  const happenings = [...HAPPENINGS].flatMap(([happening, weight]) => Array<Happening>(weight).fill(happening));
  for (let step = 1; step <= steps; step++) {
    await shop.clock.jump(choose.number(LONGEST_PAUSE_MINUTES) * 60_000);
    shop.diary.push(`${step}. ${await choose.of(happenings)(shop, choose)}`);
  }
}

async function sellSomething(shop: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  const wanted = Array.from({ length: 1 + choose.number(3) }, () => choose.of(goods));
  const manner = choose.of(["paid", "paid", "paid", "set aside", "on credit"] as const);
  const places = wanted.map(({ place }) => place).join(", ");
  if (shop.notebook.lacks(wanted)) return `nobody finds ${places} on the shelf`;
  const sale = await shop.sell(device, wanted, manner);
  return sale ? `${device.name} sells ${places} (${sale.id})` : `${device.name} has too little of ${places}`;
}

const PAYMENT = 1_000;

async function payDebt({ devices, notebook }: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(devices);
  const paymentId = `payment-${choose.number(1_000_000_000)}`;
  const debts = notebook.sales.filter(({ debt = 0 }) => debt >= PAYMENT);
  if (debts.length === 0) return "nobody owes anything";
  const sale = choose.of(debts);
  if (!(await device.application.payCredit(sale.id, PAYMENT, paymentId))) return `${device.name} can't find ${sale.id}`;
  sale.debt = (sale.debt ?? 0) - PAYMENT;
  return `${device.name} takes a payment for ${sale.id}`;
}

async function voidSale(shop: Shop, choose: SeededChoice): Promise<string> {
  const { devices, notebook } = shop;
  const device = choose.of(devices);
  const sales = notebook.sales.filter(({ debt, change }) => debt === undefined && !change);
  if (sales.length === 0) return "nothing was sold yet that could be void";
  const sale = choose.of(sales);
  return `${device.name} voids ${sale.id}: ${await shop.voidSale(device, sale)}`;
}

async function editSale(shop: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  const wanted = Array.from({ length: 1 + choose.number(3) }, () => choose.of(goods));
  const { sales } = shop.notebook;
  const known = new Set(device.application.getLists().sales.map(({ id }) => id));
  const settled = sales.filter(({ id, change }) => known.has(id) && !change);
  const begun = sales.find(({ change }) => change?.deviceName === device.name);
  if (!begun && settled.length === 0) return `${device.name} knows of no sale that could be changed`;
  const sale = begun ?? choose.of(settled);
  if (!begun && shop.notebook.lacks(wanted)) return "nobody finds on the shelf what the customer wants instead";
  const places = (begun?.change?.goods ?? wanted).map(({ place }) => place).join(", ");
  return `${device.name} changes ${sale.id} to ${places}: ${await shop.editSale(device, sale, wanted)}`;
}

async function changeTurn({ devices }: Shop, choose: SeededChoice): Promise<string> {
  const { name, application } = choose.of(devices);
  const cash = String(choose.number(90) * 1_000);
  return `at the drawer of ${name}, with ${cash}: ${await application.changeTurn("alma", cash)}`;
}

/**
 * Luis leaves 50.500 in the drawer and finds 20.500 there: for that he needs a yes each time. Nobody ever counts as much in Alma's,
 * so that he can't have taken that one over.
 */
async function changeCashiersTurn(shop: Shop, choose: SeededChoice): Promise<string> {
  const connected = shop.devices.filter(({ isOnline }) => isOnline);
  if (connected.length === 0) return "no till has a network for Luis";
  const { name, application } = choose.of(connected);
  const isOpen = application.getLists().shifts.some((turn) => turn.profileId === "luis" && turn.status === "open");
  const notice = await application.changeTurn("luis", isOpen ? "50500" : "20500");
  const isWaiting = notice === "La solicitud de base ya está pendiente de autorización";
  return `Luis at the drawer of ${name}: ${isWaiting ? await answerRequest(shop, choose) : notice}`;
}

async function askToDelete(shop: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  const known = new Set(device.application.getLists().sales.map(({ id }) => id));
  const sales = shop.notebook.sales.filter(({ id, deletion }) => known.has(id) && !deletion);
  if (sales.length === 0) return `${device.name} knows of no sale that could be deleted`;
  const sale = choose.of(sales);
  const isAsked = await shop.askToDelete(device, sale);
  return `Luis asks at ${device.name} to delete ${sale.id}${isAsked ? "" : ", and the cloud doesn't answer"}`;
}

/** Luis and a colleague under his name want the same day at the same moment, and one yes is for one sale. */
async function chooseDate({ devices, notebook }: Shop, choose: SeededChoice): Promise<string> {
  const requestId = `date-${choose.number(1_000_000_000)}`;
  const choosing = devices.map(({ application }) => application.chooseDate("2026-01-05", requestId));
  const chosenCount = (await Promise.all(choosing)).filter(Boolean).length;
  notebook.datedSales += chosenCount;
  return `on all devices Luis wants to record a sale under another day, and ${chosenCount} let him`;
}

/** Two administrators look at the same list, and answer at the same moment. */
async function answerRequest(shop: Shop, choose: SeededChoice): Promise<string> {
  const absent = choose.of(shop.devices);
  const present = shop.devices.filter((device) => device !== absent && device.isOnline);
  const opinion = choose.of(["approved", "approved", "rejected"] as const);
  await Promise.all(present.map((device) => look(device)));
  const requests = present.flatMap(({ application }) => application.listRequests());
  return requests.length > 0 ? shop.answer(present, choose.of(requests).id, opinion) : "no request waits";
}

async function takeOffList(shop: Shop, choose: SeededChoice): Promise<string> {
  const productId = choose.of(seasonalIds);
  if (shop.notebook.deletions.some((deletion) => deletion.productId === productId))
    return `${productId} is off the list`;
  const isRecorded = await shop.takeOffList(productId);
  return `the owner takes ${productId} off the list${isRecorded ? "" : ", and the cloud doesn't answer"}`;
}

async function receiveStock(shop: Shop, choose: SeededChoice): Promise<string> {
  const good = findSupply(choose.of(goods));
  const quantity = 1 + choose.number(6);
  const isRecorded = await shop.receive(good, quantity);
  return `${quantity} for ${good.place} come in${isRecorded ? "" : ", and the cloud doesn't answer"}`;
}

async function editProduct(shop: Shop, choose: SeededChoice): Promise<string> {
  // Two people who change the same price offline have to agree first.
  const [, , device] = shop.devices;
  const good = choose.of(goods.filter(({ place }) => !place.startsWith("kitchen") && !seasonalIds.includes(place)));
  const quantity = 1 + choose.number(3);
  const id = await device.application.editProduct(good.unit, quantity, 1_000 * (10 + choose.number(20)));
  if (id) shop.notebook.deliveries.push({ id, good, quantity, isRecorded: true, cameAt: new Date().toISOString() });
  return `${device.name} adds ${quantity} to ${good.place} in its form`;
}

/** Somebody counts what lies there, and finds units that nobody knew of. */
async function countShelf(shop: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  const place = choose.of(["coffee", "milk", "kitchen/orange"] as const);
  const counted = await shop.countShelf(device, place, choose.number(3));
  return `${device.name} counts ${counted ?? "nothing"} of ${place}`;
}

async function closeCount({ devices }: Shop, choose: SeededChoice): Promise<string> {
  const { name, application } = choose.of(devices);
  await application.closeCount();
  return `${name} closes its count`;
}

async function receiveGoods(shop: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  const good = choose.of(goods.filter(({ unit }) => !seasonalIds.includes(unit.productId)));
  const quantity = 1 + choose.number(4);
  const price = choose.of([0, 15_000, 20_000]) || undefined;
  return `${device.name} takes in ${quantity} of ${good.place}: ${await shop.receiveGoods(device, good, quantity, price)}`;
}

/** Oranges are bought as such, and never as juice. */
async function buyGoods(shop: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  const bought = goods.filter(
    ({ unit, place }) => !seasonalIds.includes(unit.productId) && !place.startsWith("kitchen"),
  );
  const good = choose.of(bought);
  const quantity = 1 + choose.number(6);
  await shop.buyGoods(device, good, quantity);
  return `a supplier brings ${quantity} of ${good.place} to ${device.name}`;
}

async function takeBackGoods(shop: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  return `${device.name} takes back what came in: ${await shop.takeBackGoods(device)}`;
}

async function send({ name, application }: Device): Promise<string> {
  return `${name} sends: ${JSON.stringify(await application.synchronise())}`;
}

async function sendAtTheSameMoment({ devices: [one, other] }: Shop): Promise<string> {
  return (await Promise.all([send(one), send(other)])).join(", and at the same moment ");
}

async function readCloud({ devices }: Shop, choose: SeededChoice): Promise<string> {
  return look(choose.of(devices));
}

function look({ name, application }: Device): Promise<string> {
  return application.readCloud().then(
    () => `${name} reads the cloud`,
    (error) => `${name} can't read the cloud: ${error}`,
  );
}

async function changeNetwork({ devices }: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(devices);
  device.setOnline(!device.isOnline);
  return `${device.name} is ${device.isOnline ? "online" : "offline"}`;
}

async function sendOnBadLine({ devices }: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(devices);
  const refusals = 1 + choose.number(4);
  if (!device.isOnline) return `${device.name} is still offline`;
  return `while ${refusals} connections fail ${await device.onBadLine(refusals, () => send(device))}`;
}

async function loseNextConfirmation({ devices }: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(devices);
  device.loseNextConfirmation();
  return `${device.name} won't hear that the next thing it sends has arrived`;
}

async function restartDevice(shop: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  await shop.restartDevice(device);
  return `${device.name} restarts`;
}

const MOST_ANSWERS_IN_A_PASS = 12;

async function restartWhileSending(shop: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  const passing = choose.number(MOST_ANSWERS_IN_A_PASS);
  if (!device.isOnline) return `${device.name} is still offline`;
  const isCutShort = await device.untilAnswerLost(passing, () => device.application.synchronise());
  await shop.restartDevice(device);
  return `${device.name} restarts ${isCutShort ? `after ${passing} answers to what it sends` : "after it has sent all"}`;
}

async function restartCloud(shop: Shop): Promise<string> {
  await shop.restartCloud();
  return "the cloud restarts";
}
