/*
 * Plays sales and a change of turn at the counter, as async generators. A story asks the desk for
 * an application, acts through it, then yields what happened and how far that step alone should
 * move the figures. The generator halts at a yield, so the next action starts only when the
 * consumer asks for another step. In each step, cash, accounts and card together move by as much
 * as profit and capital together.
 */
import type { Story } from "../month";
import { byTransfer, coffee, lamp } from "./wishes";

const sellForCash: Story = async function* (desk) {
  await (await desk.anywhere()).sellAs([coffee, coffee], {});
  yield {
    what: "Two coffees of 8,000 are sold for 12,000 each",
    adds: { cash: 24_000, drawer: 24_000, profit: 8_000, capital: 16_000, stock: -16_000 },
  };
  // The discount comes off the price alone: 24,000 less 10 % is 21,600. The cost stays at 16,000,
  // so the profit bears the whole difference.
  await (await desk.anywhere()).sellAs([coffee, coffee], { discountPercent: 10 });
  yield {
    what: "Two more, with 10 % off",
    adds: { cash: 21_600, drawer: 21_600, profit: 5_600, capital: 16_000, stock: -16_000 },
  };
};

const sellByTransfer: Story = async function* (desk) {
  await (await desk.anywhere()).sellAs([lamp], byTransfer("nequi"));
  yield {
    what: "A lamp of 50,000 is sold for 90,000 to the one account",
    adds: { nequi: 90_000, profit: 40_000, capital: 50_000, stock: -50_000 },
  };
  await (await desk.anywhere()).sellAs([coffee], byTransfer("bancolombia"));
  yield {
    what: "A coffee of 8,000 is sold for 12,000 to the other one",
    adds: { bancolombia: 12_000, profit: 4_000, capital: 8_000, stock: -8_000 },
  };
};

const sellMixed: Story = async function* (desk) {
  // The parts add up to the price of the lamp: 30,000 + 60,000 = 90,000. The drawer counts just
  // the cash part.
  const paymentBreakdown = [
    { method: "Efectivo", baseAmount: "30000" },
    { method: "Transferencia", baseAmount: "60000" },
  ];
  const mixed = { paymentMethod: "Mixto", paymentBreakdown, financeWalletId: "nequi" };
  const { sold } = await (await desk.anywhere()).sellAs([lamp], mixed);
  yield {
    what: "A lamp of 50,000 is sold for 90,000, of which 30,000 in cash",
    adds: { cash: 30_000, nequi: 60_000, drawer: 30_000, profit: 40_000, capital: 50_000, stock: -50_000 },
  };
  // Without a sale an empty id is passed on, so nothing throws here. Voiding has to undo both
  // parts of the payment.
  const answer = await (await desk.onceSent()).voidSale(sold?.id ?? "");
  yield {
    what: `It is ${answer}`,
    adds: { cash: -30_000, nequi: -60_000, drawer: -30_000, profit: -40_000, capital: -50_000, stock: 50_000 },
  };
};

const voidCardSale: Story = async function* (desk) {
  const { sold } = await (await desk.anywhere()).sellAs([lamp], { paymentMethod: "Tarjeta" });
  yield {
    what: "A lamp of 50,000 is sold for 90,000 by card",
    adds: { card: 90_000, profit: 40_000, capital: 50_000, stock: -50_000 },
  };
  const answer = await (await desk.onceSent()).voidSale(sold?.id ?? "");
  yield { what: `It is ${answer}`, adds: { card: -90_000, profit: -40_000, capital: -50_000, stock: 50_000 } };
};

const correctSale: Story = async function* (desk) {
  const { sold } = await (await desk.anywhere()).sellAs([coffee], {});
  yield {
    what: "A coffee of 8,000 is sold for 12,000",
    adds: { cash: 12_000, drawer: 12_000, profit: 4_000, capital: 8_000, stock: -8_000 },
  };
  // The list is the whole corrected sale, not an addition: three coffees make 36,000, of which
  // 12,000 were counted before, so 24,000 are new.
  const answer = await (await desk.online()).editSale(sold?.id ?? "", [coffee, coffee, coffee]);
  yield {
    what: `It was three of them: ${answer}`,
    adds: { cash: 24_000, drawer: 24_000, profit: 8_000, capital: 16_000, stock: -16_000 },
  };
};

/** Luis has a drawer of his own. He finds less at once: what is paid in cash meanwhile would explain it. */
const openWithLess: Story = async function* (desk) {
  const till = await desk.online();
  const turn = [await till.changeTurn("luis", "50000"), await till.changeTurn("luis", "50000")];
  const otherTill = await desk.online();
  await otherTill.changeTurn("luis", "20000");
  const [request] = otherTill.listRequests();
  // The approval books the difference, 50,000 - 20,000 = 30,000, against cash and profit. That is
  // why beginning with 20,000 afterwards adds nothing.
  const answer = await otherTill.answerRequest(request?.id ?? "", "approved", "Alma");
  yield {
    what: `Luis leaves 50,000 in his drawer: ${turn}. He finds 20,000 there, and may begin with them: ${answer}`,
    adds: { cash: -30_000, profit: -30_000 },
  };
  const notice = await (await desk.online()).changeTurn("luis", "20000");
  yield { what: `He begins: ${notice}`, adds: {} };
};

export const atCounter = [sellForCash, sellByTransfer, sellMixed, voidCardSale, correctSale, openWithLess];
