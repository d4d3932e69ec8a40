/*
 * Follows orders that are brought to the customer, fetched or bought online, from the order to the
 * last payment, return or void. The id that comes with the order is carried through the later
 * steps, and each yield gives the change of that step alone. Money taken at the door waits in
 * collected until it is received, and what is owed for the way waits in forCouriers. So the money,
 * collected included, moves in each step by as much as forCouriers, profit and capital together.
 */
import type { Story } from "../month";
import { byTransfer, lamp, sent } from "./wishes";

const atDoor = { paymentMethod: "Contra entrega" };

const bringByCourier: Story = async function* (desk) {
  // The 6,000 for the way are no profit: 96,000 come in, of which 6,000 are set apart, 40,000
  // earned and 50,000 are the cost of the lamp.
  const { ordered } = await (await desk.anywhere()).sellAs([lamp], sent("6000"));
  yield {
    what: "Eva pays 90,000 for a lamp of 50,000, and 6,000 for whoever brings it",
    adds: { cash: 96_000, drawer: 96_000, forCouriers: 6_000, profit: 40_000, capital: 50_000, stock: -50_000 },
  };
  let notice = await (await desk.online()).takeStep(ordered?.id ?? "", "send");
  yield { what: `It is sent: ${notice}`, adds: {} };
  // This settles what was set apart at the sale, so profit and capital stay as they are. The
  // drawer isn't touched either, though the money is cash.
  notice = await (await desk.anywhere()).payCourier(6_000, "cash");
  const paid = { cash: -6_000, forCouriers: -6_000 };
  yield { what: `The courier is paid: ${notice}`, adds: paid, staysOpen: {} };
  // The year of the sale is over by now, so cash, profit and capital keep their figures. Just the
  // drawer gives back the full 96,000, and the lamp returns to stock at its cost.
  notice = await (await desk.online()).takeStep(ordered?.id ?? "", "cancel");
  yield { what: `In the new year she brings it back: ${notice}`, adds: { drawer: -96_000, stock: 50_000 } };
};

const payCourierAtDoor: Story = async function* (desk) {
  // An order to be paid at the door takes the lamp out of stock at once, but no money, profit or
  // capital is counted before it is handed over.
  const { ordered } = await (await desk.anywhere()).sellAs([lamp], { ...sent("7000"), ...atDoor });
  const id = ordered?.id ?? "";
  yield { what: "Eva will pay 97,000 at her door", adds: { stock: -50_000 } };
  // The second lamp leaves the stock here, and the sum to collect becomes 2 x 90,000 + 7,000 =
  // 187,000. The change comes before the sending, so the courier leaves with both.
  let notice = await (await desk.online()).takeStep(id, "change");
  yield { what: `She wants two lamps, for 187,000: ${notice}`, adds: { stock: -50_000 } };
  notice = await (await desk.online()).takeStep(id, "send");
  yield { what: `The courier leaves with them: ${notice}`, adds: {} };
  // Now the sale counts, with both lamps: 187,000 less 7,000 for the courier and 100,000 of cost
  // leave a profit of 80,000.
  notice = await (await desk.anywhere()).takeStep(id, "hand over");
  yield {
    what: `She has them, and has paid: ${notice}`,
    adds: { collected: 187_000, forCouriers: 7_000, profit: 80_000, capital: 100_000 },
  };
  // The money only changes its place, from collected to cash. It was earned at the door, so profit
  // must not move again.
  notice = await (await desk.anywhere()).receiveCollected(187_000, "cash");
  yield { what: `The courier brings the money: ${notice}`, adds: { collected: -187_000, cash: 187_000 } };
  notice = await (await desk.anywhere()).payCourier(7_000, "nequi");
  yield { what: `They get their own by transfer: ${notice}`, adds: { nequi: -7_000, forCouriers: -7_000 } };
};

const dealWithCarrier: Story = async function* (desk) {
  // Later spreads win: the payment at the door replaces whatever the wish before it says about
  // payment, and hasShipping is switched off last.
  const wish = { ...sent(""), ...atDoor, hasShipping: false };
  const { ordered } = await (await desk.anywhere()).sellAs([lamp], wish);
  yield { what: "Eva will pay a lamp of 50,000 at her door", adds: { stock: -50_000 } };
  let notice = await (await desk.online()).sendByCarrier(ordered?.id ?? "", "Envia", true);
  yield { what: `With the carrier's price: ${notice}`, adds: {} };
  notice = await (await desk.online()).takeStep(ordered?.id ?? "", "send");
  yield { what: `The carrier fetches it: ${notice}`, adds: {} };
  notice = await (await desk.anywhere()).takeStep(ordered?.id ?? "", "hand over");
  yield {
    what: `She has it, and the carrier has kept its price: ${notice}`,
    adds: { collected: 90_000, profit: 40_000, capital: 50_000 },
  };
  // This lamp is paid beforehand, so the carrier collects nothing for it. The first one must have
  // been handed over by now, since its 90,000 are what the carrier takes its price from.
  const other = await (await desk.anywhere()).sellAs([lamp], { ...sent("20000"), ...byTransfer("nequi") });
  yield {
    what: "She transfers 90,000 for another one, and 20,000 for its way",
    adds: { nequi: 110_000, forCouriers: 20_000, profit: 40_000, capital: 50_000, stock: -50_000 },
  };
  // The 20,000 set apart are set free, although the carrier takes just 15,670. The difference of
  // 4,330 becomes profit.
  notice = await (await desk.online()).sendByCarrier(other.ordered?.id ?? "", "Envia", false);
  yield {
    what: `The carrier takes it too, and 15,670 for that out of what it has collected: ${notice}`,
    adds: { collected: -15_670, forCouriers: -20_000, profit: 20_000 - 15_670 },
  };
  // What is left of the first lamp's money is 90,000 - 15,670 = 74,330, which brings collected
  // back to zero.
  notice = await (await desk.anywhere()).receiveCollected(90_000 - 15_670, "bancolombia");
  yield { what: `It pays the rest: ${notice}`, adds: { collected: -74_330, bancolombia: 74_330 } };
};

const returnFromDoor: Story = async function* (desk) {
  const { ordered } = await (await desk.anywhere()).sellAs([lamp], { ...sent("7000"), ...atDoor });
  const id = ordered?.id ?? "";
  yield { what: "Eva will pay 97,000 at her door", adds: { stock: -50_000 } };
  let notice = await (await desk.online()).takeStep(id, "send");
  yield { what: `The courier leaves with the lamp: ${notice}`, adds: {} };
  notice = await (await desk.anywhere()).takeStep(id, "hand over");
  yield {
    what: `She has it, and has paid: ${notice}`,
    adds: { collected: 97_000, forCouriers: 7_000, profit: 40_000, capital: 50_000 },
  };
  // Nothing has been received from the courier yet and the year is still the same, so each figure
  // of the handing over is turned round, the courier's 7,000 included.
  notice = await (await desk.online()).takeStep(id, "cancel");
  yield {
    what: `She gives it back, and has her money: ${notice}`,
    adds: { collected: -97_000, forCouriers: -7_000, profit: -40_000, capital: -50_000, stock: 50_000 },
  };
};

const undoAfterDoor: Story = async function* (desk) {
  const { ordered } = await (await desk.anywhere()).sellAs([lamp], { ...sent("7000"), ...atDoor });
  const id = ordered?.id ?? "";
  yield { what: "Eva will pay 97,000 at her door", adds: { stock: -50_000 } };
  let notice = await (await desk.online()).takeStep(id, "send");
  yield { what: `The courier leaves with the lamp: ${notice}`, adds: {} };
  notice = await (await desk.online()).takeStep(id, "hand over");
  yield {
    what: `She has it, and has paid: ${notice}`,
    adds: { collected: 97_000, forCouriers: 7_000, profit: 40_000, capital: 50_000 },
  };
  const application = await desk.onceSent();
  // The order gave no sale when it was placed; handing it over made one. It is found by the order
  // it came from, and voided through the same application whose lists were read.
  const sale = application.getLists().sales.find(({ deliveredFromOrderId }) => deliveredFromOrderId === id);
  yield {
    what: `It was another lamp, and the sale is voided: ${await application.voidSale(sale?.id ?? "")}`,
    adds: { collected: -97_000, forCouriers: -7_000, profit: -40_000, capital: -50_000, stock: 50_000 },
  };
};

const travelOverNewYear: Story = async function* (desk) {
  const { ordered } = await (await desk.anywhere()).sellAs([lamp], { ...sent("7000"), ...atDoor });
  yield { what: "Eva will pay 97,000 at her door", adds: { stock: -50_000 } };
  // The year ends with the lamp on its way. Nothing but stock has moved until then, so nothing
  // stays open, and the whole sale counts in the year of the handing over.
  let notice = await (await desk.online()).takeStep(ordered?.id ?? "", "send");
  yield { what: `The courier leaves with the lamp: ${notice}`, adds: {}, staysOpen: {} };
  notice = await (await desk.anywhere()).takeStep(ordered?.id ?? "", "hand over");
  yield {
    what: `In the new year she has it, and has paid: ${notice}`,
    adds: { collected: 97_000, forCouriers: 7_000, profit: 40_000, capital: 50_000 },
  };
};

const buyOnline: Story = async function* (desk) {
  const item = { id: "lamp", name: "Lámpara", price: 90_000, cost: 50_000 };
  // The order comes from outside the desk, which is why its id is returned directly. The 3,500
  // that the gateway keeps are given here, but are counted only when the store accepts.
  const orderId = await desk.outsiders.buyOnline(item, 3_500);
  yield {
    what: "Inés pays a lamp of 50,000 at the gateway",
    adds: { card: 90_000, profit: 40_000, capital: 50_000, stock: -50_000 },
  };
  let notice = await (await desk.online()).takeStep(orderId, "accept");
  yield {
    what: `The store accepts it, and the gateway has kept 3,500: ${notice}`,
    adds: { card: -3_500, profit: -3_500 },
  };
  notice = await (await desk.anywhere()).takeStep(orderId, "hand over");
  yield { what: `She fetches it: ${notice}`, adds: {} };
  // The fee comes back with the sale. Card goes 90,000 - 3,500 - 86,500 = 0, and profit 40,000 -
  // 3,500 - 36,500 = 0.
  notice = await (await desk.online()).takeStep(orderId, "cancel");
  yield {
    what: `She brings it back: ${notice}`,
    adds: { card: 3_500 - 90_000, profit: 3_500 - 40_000, capital: -50_000, stock: 50_000 },
  };
};

const settleAfterNewYear: Story = async function* (desk) {
  const { ordered } = await (await desk.anywhere()).sellAs([lamp, lamp], { ...sent("8000"), ...atDoor });
  const id = ordered?.id ?? "";
  yield { what: "Eva will pay 188,000 at her door", adds: { stock: -100_000 } };
  let notice = await (await desk.online()).takeStep(id, "send");
  yield { what: `The courier leaves with two lamps: ${notice}`, adds: {} };
  notice = await (await desk.anywhere()).takeStep(id, "hand over");
  yield {
    what: `She has them, and has paid: ${notice}`,
    adds: { collected: 188_000, forCouriers: 8_000, profit: 80_000, capital: 100_000 },
  };
  // A part may be received: 188,000 - 50,000 = 138,000 remain in collected over the new year, and
  // come in later without earning anything again.
  notice = await (await desk.anywhere()).receiveCollected(50_000, "cash");
  yield {
    what: `The courier brings a part of it: ${notice}`,
    adds: { collected: -50_000, cash: 50_000 },
    staysOpen: {},
  };
  notice = await (await desk.anywhere()).receiveCollected(138_000, "nequi");
  yield { what: `In the new year the rest comes in: ${notice}`, adds: { collected: -138_000, nequi: 138_000 } };
  notice = await (await desk.anywhere()).payCourier(8_000, "nequi");
  yield { what: `and the courier is paid: ${notice}`, adds: { nequi: -8_000, forCouriers: -8_000 } };
};

export const deliveries = [
  ...[bringByCourier, payCourierAtDoor, dealWithCarrier],
  ...[returnFromDoor, undoAfterDoor, travelOverNewYear, settleAfterNewYear, buyOnline],
];
