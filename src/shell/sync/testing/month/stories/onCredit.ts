/*
 * Plays sales that are paid in parts after the goods have left. The goods leave the stock at once,
 * and payments fill capital until the last one settles the debt; that one brings capital to the
 * cost and counts the profit. Payments and their removal use the id of the sale, and bringing the
 * goods back uses that of the order. Some stories cross a new year, and say what stays open then.
 */
import type { Story } from "../month";
import { coffee, lamp, onCredit, sent } from "./wishes";

/**
 * The amount is left out, and added by spreading. The const assertion keeps the type as its
 * literal instead of a plain string.
 */
const installment = { type: "installment", note: "" } as const;

const payInParts: Story = async function* (desk) {
  const { sold, ordered } = await (await desk.anywhere()).sellAs([lamp], onCredit("20000"));
  const id = sold?.id ?? "";
  yield {
    what: "Eva takes a lamp of 50,000 for 90,000, and pays 20,000",
    adds: { cash: 20_000, drawer: 20_000, capital: 20_000, stock: -50_000 },
  };
  let answer = await (await desk.anywhere()).registerPayment(id, { ...installment, amount: 30_000 }, "nequi");
  yield { what: `She transfers 30,000: ${answer.notice}`, adds: { nequi: 30_000, capital: 30_000 } };
  // Without a wallet the payment is cash. Capital already holds 20,000 + 30,000, the full cost, so
  // these 40,000 are all profit.
  answer = await (await desk.anywhere()).registerPayment(id, { ...installment, amount: 40_000 });
  yield {
    what: `She pays the last 40,000, and the lamp has earned 40,000: ${answer.notice}`,
    adds: { cash: 40_000, drawer: 40_000, profit: 40_000, capital: 50_000 - 20_000 - 30_000 },
  };
  // The money goes back the way it came: 20,000 + 40,000 in cash and 30,000 from the account.
  const notice = await (await desk.online()).takeStep(ordered?.id ?? "", "cancel");
  yield {
    what: `She brings it back, and gets all of it: ${notice}`,
    adds: { cash: -60_000, drawer: -60_000, nequi: -30_000, profit: -40_000, capital: -50_000, stock: 50_000 },
  };
};

const payAtOnce: Story = async function* (desk) {
  const { sold } = await (await desk.anywhere()).sellAs([coffee], onCredit(""));
  const id = sold?.id ?? "";
  yield { what: "Eva takes a coffee of 8,000 for 12,000, and pays nothing", adds: { stock: -8_000 } };
  let answer = await (await desk.anywhere()).registerPayment(id, { ...installment, amount: 12_000 });
  yield {
    what: `She pays all of it: ${answer.notice}`,
    adds: { cash: 12_000, drawer: 12_000, profit: 4_000, capital: 8_000 },
  };
  // Nothing was paid at first, so the first installment has the index 0. Taking it back also takes
  // back the profit, as the debt is open again.
  answer = await (await desk.online()).deletePayment(id, 0);
  yield {
    what: `She didn't: ${answer.notice}`,
    adds: { cash: -12_000, drawer: -12_000, profit: -4_000, capital: -8_000 },
  };
  answer = await (await desk.anywhere()).registerPayment(id, { ...installment, amount: 5_000 });
  // Kept apart from the drawer, which isn't part of what stays open.
  const paid = { cash: 5_000, capital: 5_000 };
  yield { what: `It was 5,000: ${answer.notice}`, adds: { ...paid, drawer: 5_000 }, staysOpen: paid };
};

const bringBack: Story = async function* (desk) {
  const { ordered } = await (await desk.anywhere()).sellAs([lamp], onCredit("15000"));
  yield {
    what: "Eva takes a lamp of 50,000 for 90,000, and pays 15,000",
    adds: { cash: 15_000, drawer: 15_000, capital: 15_000, stock: -50_000 },
  };
  // The 75,000 still owed never were in the figures, so just the 15,000 paid and the lamp go back.
  const notice = await (await desk.online()).takeStep(ordered?.id ?? "", "cancel");
  yield {
    what: `She brings it back: ${notice}`,
    adds: { cash: -15_000, drawer: -15_000, capital: -15_000, stock: 50_000 },
  };
};

const reopenOverNewYear: Story = async function* (desk) {
  const { sold, ordered } = await (await desk.anywhere()).sellAs([lamp], { ...onCredit("20000"), ...sent("6000") });
  const id = sold?.id ?? "";
  yield {
    what: "Eva takes a lamp of 50,000 for 90,000, to be brought for 6,000, and pays 20,000",
    adds: { cash: 20_000, drawer: 20_000, capital: 20_000, stock: -50_000 },
  };
  // The rest is 90,000 + 6,000 - 20,000 = 76,000. It settles the sale, so nothing stays open over
  // the new year.
  let answer = await (await desk.anywhere()).registerPayment(id, { ...installment, amount: 76_000 });
  const earned = { cash: 76_000, drawer: 76_000, forCouriers: 6_000, profit: 40_000, capital: 50_000 - 20_000 };
  yield { what: `She pays the rest: ${answer.notice}`, adds: earned, staysOpen: {} };
  // Index 1 is the installment, after the advance at 0. Its year is over, so cash and profit keep
  // it and only the drawer pays.
  answer = await (await desk.online()).deletePayment(id, 1);
  yield {
    what: `In the new year somebody takes that back, which was counted: ${answer.notice}`,
    adds: { drawer: -76_000 },
  };
  const notice = await (await desk.online()).takeStep(ordered?.id ?? "", "cancel");
  yield { what: `and the lamp too: ${notice}`, adds: { drawer: -20_000, stock: 50_000 } };
};

const oweOverNewYear: Story = async function* (desk) {
  const { sold } = await (await desk.anywhere()).sellAs([lamp], onCredit("10000"));
  yield {
    what: "Eva takes a lamp of 50,000 for 90,000, and pays 10,000",
    adds: { cash: 10_000, drawer: 10_000, capital: 10_000, stock: -50_000 },
    staysOpen: { cash: 10_000, capital: 10_000 },
  };
  // Of the 80,000, 40,000 bring capital to the cost of 50,000, and the other 40,000 are profit.
  const { notice } = await (await desk.anywhere()).registerPayment(sold?.id ?? "", { ...installment, amount: 80_000 });
  yield {
    what: `In the new year she pays the other 80,000: ${notice}`,
    adds: { cash: 80_000, drawer: 80_000, profit: 40_000, capital: 50_000 - 10_000 },
  };
};

export const creditStories = [payInParts, payAtOnce, bringBack, reopenOverNewYear, oweOverNewYear];
