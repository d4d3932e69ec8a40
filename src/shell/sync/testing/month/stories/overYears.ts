/*
 * Stretches credit, advances, deliveries and debts to a supplier over three years or more. The
 * figures of a step are its own change, while staysOpen carries the sums of unfinished sales and
 * grows with their payments. Once a sale is earned nothing stays open, and undoing it in a later
 * year touches the drawer and the stock, but not cash, profit or capital.
 */
import type { Story } from "../month";
import { byTransfer, cake, lamp, onCredit, sent } from "./wishes";

/** Each step ends with a year, whose books are closed before the next one. */

const installment = { type: "installment", note: "" } as const;

const payCreditInParts: Story = async function* (desk) {
  const { sold, ordered } = await (await desk.anywhere()).sellAs([lamp], onCredit("10000"));
  const id = sold?.id ?? "";
  // The same sums are the change of this year and what stays open after it. The drawer is added to
  // the change alone.
  const first = { cash: 10_000, capital: 10_000 };
  yield {
    what: "Eva takes a lamp of 50,000 for 90,000, and pays 10,000",
    adds: { ...first, drawer: 10_000, stock: -50_000 },
    staysOpen: first,
  };
  await (await desk.anywhere()).registerPayment(id, { ...installment, amount: 30_000 }, "nequi");
  // What stays open is the total of both years, not this year's change: 10,000 in cash and 30,000
  // in the account make 40,000 of capital.
  yield {
    what: "A year later she transfers 30,000",
    adds: { nequi: 30_000, capital: 30_000 },
    staysOpen: { cash: 10_000, nequi: 30_000, capital: 40_000 },
  };
  await (await desk.anywhere()).registerPayment(id, { ...installment, amount: 50_000 });
  yield {
    what: "In the third year she pays the rest, and the lamp has earned 40,000",
    adds: { cash: 50_000, drawer: 50_000, profit: 40_000, capital: 50_000 - 40_000 },
    staysOpen: {},
  };
  // The third payment, as the advance has the index 0.
  const { notice } = await (await desk.online()).deletePayment(id, 2);
  yield { what: `In the fourth somebody takes that back: ${notice}`, adds: { drawer: -50_000 }, staysOpen: {} };
  // Only the advance of 10,000 is left to leave the drawer: the 50,000 went out a year before, and
  // the 30,000 were transferred.
  const answer = await (await desk.online()).takeStep(ordered?.id ?? "", "cancel");
  yield { what: `In the fifth the lamp comes back: ${answer}`, adds: { drawer: -10_000, stock: 50_000 } };
};

const bakeForYears: Story = async function* (desk) {
  const advance = { ...byTransfer("nequi"), downPaymentOrderDraft: "20000" };
  const id = (await (await desk.anywhere()).sellAs([cake], advance)).ordered?.id ?? "";
  const first = { nequi: 20_000, capital: 20_000 };
  yield { what: "Somebody orders a cake for 80,000, and transfers 20,000", adds: first, staysOpen: first };
  // Half of the 60,000 still owed, in cash as no wallet is given. The open 50,000 are those 30,000
  // and the advance.
  await (await desk.online()).payForWork(id, 0.5);
  yield {
    what: "A year later they pay half of the rest",
    adds: { cash: 30_000, drawer: 30_000, capital: 30_000 },
    staysOpen: { nequi: 20_000, cash: 30_000, capital: 50_000 },
  };
  // Capital gives up 15,000, since it holds 50,000 and the cake costs 35,000. With the new 30,000
  // that makes the profit of 45,000.
  const notice = await (await desk.online()).payForWork(id, 1, "nequi");
  yield {
    what: `In the third year they transfer the rest, and the cake of 35,000 has earned 45,000: ${notice}`,
    adds: { nequi: 30_000, profit: 45_000, capital: 35_000 - 50_000 },
  };
};

const travelForYears: Story = async function* (desk) {
  const wish = { ...sent("7000"), paymentMethod: "Contra entrega" };
  const id = (await (await desk.anywhere()).sellAs([lamp], wish)).ordered?.id ?? "";
  yield { what: "Eva will pay 97,000 at her door", adds: { stock: -50_000 } };
  let notice = await (await desk.online()).takeStep(id, "send");
  yield { what: `The courier leaves with the lamp: ${notice}`, adds: {}, staysOpen: {} };
  notice = await (await desk.anywhere()).takeStep(id, "hand over");
  yield {
    what: `A year later she has it, and has paid: ${notice}`,
    adds: { collected: 97_000, forCouriers: 7_000, profit: 40_000, capital: 50_000 },
    staysOpen: {},
  };
  // Of the 97,000, 37,000 remain in collected. Nothing is listed as open, because the sale was
  // earned in full at the door.
  notice = await (await desk.anywhere()).receiveCollected(60_000, "nequi");
  yield {
    what: `In the third year the courier brings a part of it: ${notice}`,
    adds: { collected: -60_000, nequi: 60_000 },
    staysOpen: {},
  };
  notice = await (await desk.anywhere()).payCourier(7_000, "cash");
  yield { what: `In the fourth they are paid: ${notice}`, adds: { cash: -7_000, forCouriers: -7_000 } };
};

const payMillInParts: Story = async function* (desk) {
  // The order names its supplier by this id, so the supplier is saved under the same one first.
  const order = { supplierId: "mill", items: [{ productId: "coffee", quantity: 10, unitCost: 8_000 }] };
  await (await desk.anywhere()).saveSupplier({ id: "mill", name: "Café del Norte" });
  const { payable } = await (await desk.anywhere()).createSupplierPurchase({ ...order, paymentStatus: "credit" });
  yield { what: "Ten bags of coffee come in at 8,000, to be paid later", adds: { stock: 80_000 }, staysOpen: {} };
  // The three amounts add up to the debt of 10 x 8,000 = 80,000. Each round pays one and then ends
  // its year. Paying lowers capital and not profit, as the money has become stock.
  for (const amount of [20_000, 25_000, 35_000]) {
    await (await desk.anywhere()).paySupplierPayable(payable?.id ?? "", { amount });
    yield { what: `A year later ${amount} are paid`, adds: { cash: -amount, capital: -amount }, staysOpen: {} };
  }
};

export const overYears = [payCreditInParts, bakeForYears, travelForYears, payMillInParts];
