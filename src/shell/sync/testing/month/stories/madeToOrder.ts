/*
 * Follows cakes that are made after they are ordered, with advances, credit, carriers and a change
 * of year. Money paid before the cake counts as earned goes to capital in full. At the step that
 * earns it, capital is brought to the cost of 35,000 and profit gets 45,000, so that step may take
 * capital away. The cakes never move the stock. The id of the order drives the work and the
 * delivery, while voiding and payments on credit use the id of the sale.
 */
import type { Story } from "../month";
import { byTransfer, cake, lamp, onCredit, sent } from "./wishes";

const bake: Story = async function* (desk) {
  const { ordered } = await (await desk.anywhere()).sellAs([cake], { downPaymentOrderDraft: "30000" });
  const id = ordered?.id ?? "";
  yield {
    what: "Somebody orders a cake for 80,000, and pays 30,000",
    adds: { cash: 30_000, drawer: 30_000, capital: 30_000 },
  };
  // The number is a share of what is still owed, not of the price: half of 80,000 - 30,000 is
  // 25,000. A later 1 therefore pays the last 25,000.
  await (await desk.online()).payForWork(id, 0.5, "nequi");
  yield { what: "They transfer the half of the rest", adds: { nequi: 25_000, capital: 25_000 } };
  let notice = await (await desk.anywhere()).changeWork(id, { statusId: "production" });
  yield { what: `The cake is being baked: ${notice}`, adds: {} };
  // The last payment earns the cake, even before it is done. 55,000 are in capital and only 35,000
  // belong there, so 20,000 move to profit along with the new 25,000.
  notice = await (await desk.online()).payForWork(id, 1);
  yield {
    what: `They pay the last 25,000, and the cake of 35,000 has earned 45,000: ${notice}`,
    adds: { cash: 25_000, drawer: 25_000, profit: 45_000, capital: 35_000 - 30_000 - 25_000 },
  };
  notice = await (await desk.anywhere()).changeWork(id, { statusId: "done" });
  yield { what: `The cake is done: ${notice}`, adds: {}, staysOpen: {} };
  // Just the drawer moves in the new year, by the 30,000 and 25,000 that were paid in cash. The
  // 25,000 by transfer never were in it.
  notice = await (await desk.online()).takeStep(id, "cancel");
  yield { what: `In the new year somebody says that it was bad: ${notice}`, adds: { drawer: -55_000 } };
};

const payAtOnce: Story = async function* (desk) {
  // Full payment gives a sale and an order at once: the sale can be voided, and the order holds
  // the work. The profit is counted right away, before anything is baked.
  const { sold, ordered } = await (await desk.anywhere()).sellAs([cake], byTransfer("nequi"));
  yield {
    what: "Somebody orders a cake of 35,000, and transfers all 80,000",
    adds: { nequi: 80_000, profit: 45_000, capital: 35_000 },
  };
  const notice = await (await desk.anywhere()).changeWork(ordered?.id ?? "", { statusId: "done" });
  yield { what: `It is done: ${notice}`, adds: {} };
  // Voiding works although the cake is done. Its cost goes out of capital again, and there is no
  // stock to put back.
  const answer = await (await desk.onceSent()).voidSale(sold?.id ?? "");
  yield { what: `It is ${answer}`, adds: { nequi: -80_000, profit: -45_000, capital: -35_000 } };
};

const collectRestAtDoor: Story = async function* (desk) {
  // The advance and the rest have methods of their own: the 20,000 go to the account now, and the
  // order itself stays one to be paid at the door.
  const advance = { downPaymentOrderDraft: "20000", downPaymentMethod: "Transferencia", financeWalletId: "nequi" };
  const wish = { ...sent(""), hasShipping: false, paymentMethod: "Contra entrega", ...advance };
  const { ordered } = await (await desk.anywhere()).sellAs([cake], wish);
  const id = ordered?.id ?? "";
  yield {
    what: "Eva orders a cake for 80,000, transfers 20,000, and will pay the rest at her door",
    adds: { nequi: 20_000, capital: 20_000 },
  };
  let notice = await (await desk.online()).sendByCarrier(id, "Envia", true);
  yield { what: `With the carrier's price: ${notice}`, adds: {} };
  notice = await (await desk.anywhere()).changeWork(id, { statusId: "done" });
  yield { what: `It is done: ${notice}`, adds: {} };
  // The advance is still unearned when the year ends, so its 20,000 stay open in both the account
  // and capital.
  notice = await (await desk.online()).takeStep(id, "send");
  yield { what: `The carrier fetches it: ${notice}`, adds: {}, staysOpen: { nequi: 20_000, capital: 20_000 } };
  // The carrier collects 80,000 - 20,000 = 60,000. With the advance that pays the cake, so 45,000
  // are earned and capital grows by the 15,000 that its cost still lacks.
  notice = await (await desk.anywhere()).takeStep(id, "hand over");
  yield {
    what: `In the new year she has it, and the carrier has kept its price: ${notice}`,
    adds: { collected: 60_000, profit: 45_000, capital: 35_000 - 20_000 },
  };
  notice = await (await desk.anywhere()).receiveCollected(60_000, "bancolombia");
  yield { what: `It pays the rest: ${notice}`, adds: { collected: -60_000, bancolombia: 60_000 } };
};

const collectNothingAtDoor: Story = async function* (desk) {
  const atDoor = { ...sent(""), hasShipping: false, paymentMethod: "Contra entrega" };
  // This lamp comes first to leave 90,000 with the carrier. The price of the later parcel is taken
  // out of them.
  const first = (await (await desk.anywhere()).sellAs([lamp], atDoor)).ordered?.id ?? "";
  yield { what: "Eva will pay a lamp of 50,000 at her door", adds: { stock: -50_000 } };
  let notice = await (await desk.online()).takeStep(first, "send");
  yield { what: `It is sent: ${notice}`, adds: {} };
  notice = await (await desk.online()).takeStep(first, "hand over");
  yield {
    what: `She has paid it, and that money stays there: ${notice}`,
    adds: { collected: 90_000, profit: 40_000, capital: 50_000 },
  };
  const wish = { ...atDoor, downPaymentOrderDraft: "20000" };
  const id = (await (await desk.anywhere()).sellAs([cake], wish)).ordered?.id ?? "";
  yield {
    what: "She orders a cake for 80,000, and pays 20,000",
    adds: { cash: 20_000, drawer: 20_000, capital: 20_000 },
  };
  // The carrier's 15,570 leave collected, but aren't a loss yet: forGuides holds them as a
  // negative sum until the cake is earned.
  notice = await (await desk.online()).sendByCarrier(id, "Envia", false);
  yield {
    what: `The carrier is to collect nothing, and takes 15,570 for it out of what it has: ${notice}`,
    adds: { collected: -15_570, forGuides: -15_570 },
  };
  notice = await (await desk.anywhere()).changeWork(id, { statusId: "done" });
  yield { what: `The cake is done: ${notice}`, adds: {} };
  notice = await (await desk.online()).takeStep(id, "send");
  yield { what: `The carrier fetches it: ${notice}`, adds: {} };
  // No figure moves at this door, since 60,000 are still owed. Here the later payment earns the
  // cake, not the handing over.
  notice = await (await desk.anywhere()).takeStep(id, "hand over");
  yield { what: `She has it, and owes 60,000: ${notice}`, adds: {} };
  // Awaited for its effect alone; the application it gives isn't used.
  await desk.onceSent();
  // The 60,000 split into 15,570 that bring forGuides back to zero, 29,430 of profit and 15,000 of
  // capital.
  notice = await (await desk.online()).payForWork(id, 1, "nequi");
  yield {
    what: `She transfers them, and the cake of 35,000 has earned 45,000, less its way: ${notice}`,
    adds: { nequi: 60_000, forGuides: 15_570, profit: 45_000 - 15_570, capital: 35_000 - 20_000 },
  };
};

const payBeforeDoor: Story = async function* (desk) {
  const wish = { ...sent("7000"), downPaymentOrderDraft: "30000", paymentMethod: "Contra entrega" };
  const { ordered } = await (await desk.anywhere()).sellAs([cake], wish);
  const id = ordered?.id ?? "";
  yield {
    what: "Eva orders a cake for 80,000, to be brought for 7,000, and pays 30,000",
    adds: { cash: 30_000, drawer: 30_000, capital: 30_000 },
  };
  let notice = await (await desk.anywhere()).changeWork(id, { statusId: "done" });
  yield { what: `It is done: ${notice}`, adds: {} };
  // The rest includes the way: 80,000 + 7,000 - 30,000 = 57,000. Unlike a cake without delivery,
  // this one isn't earned by the last payment, so all of it goes to capital.
  notice = await (await desk.online()).payForWork(id, 1);
  yield { what: `She pays the other 57,000: ${notice}`, adds: { cash: 57_000, drawer: 57_000, capital: 57_000 } };
  notice = await (await desk.online()).takeStep(id, "send");
  yield { what: `The courier leaves with it: ${notice}`, adds: {} };
  // No money moves here. The 87,000 in capital are divided: 7,000 for the courier, 45,000 of
  // profit, and 35,000 that stay.
  notice = await (await desk.anywhere()).takeStep(id, "hand over");
  yield {
    what: `She has it, and the cake of 35,000 has earned 45,000: ${notice}`,
    adds: { forCouriers: 7_000, profit: 45_000, capital: 35_000 - 30_000 - 57_000 },
  };
};

const payLater: Story = async function* (desk) {
  const { sold, ordered } = await (await desk.anywhere()).sellAs([cake], onCredit("20000"));
  const id = sold?.id ?? "";
  yield {
    what: "Eva orders a cake on credit, and pays 20,000",
    adds: { cash: 20_000, drawer: 20_000, capital: 20_000 },
  };
  const notice = await (await desk.anywhere()).changeWork(ordered?.id ?? "", { statusId: "done" });
  yield { what: `It is done: ${notice}`, adds: {} };
  const rest = { type: "installment", note: "", amount: 60_000 } as const;
  // On credit the payment goes to the sale, not to the order. It completes the 80,000, so the
  // profit counts now.
  let answer = await (await desk.anywhere()).registerPayment(id, rest, "bancolombia");
  yield {
    what: `She transfers the other 60,000, and the cake of 35,000 has earned 45,000: ${answer.notice}`,
    adds: { bancolombia: 60_000, profit: 45_000, capital: 35_000 - 20_000 },
  };
  // Payments are counted from zero and the advance is the first, so 1 is the transfer. Without it
  // the cake isn't earned, and capital falls back to the 20,000 of the advance, which stay open.
  answer = await (await desk.online()).deletePayment(id, 1);
  const owed = { bancolombia: -60_000, profit: -45_000, capital: 20_000 - 35_000 };
  yield { what: `She didn't: ${answer.notice}`, adds: owed, staysOpen: { cash: 20_000, capital: 20_000 } };
};

const cancel: Story = async function* (desk) {
  const advance = { ...byTransfer("nequi"), downPaymentOrderDraft: "30000" };
  const { ordered } = await (await desk.anywhere()).sellAs([cake], advance);
  yield { what: "Somebody orders a cake, and transfers 30,000", adds: { nequi: 30_000, capital: 30_000 } };
  // An advance that earned nothing is simply returned, from the account it came to.
  const notice = await (await desk.online()).takeStep(ordered?.id ?? "", "cancel");
  yield { what: `They want it no more: ${notice}`, adds: { nequi: -30_000, capital: -30_000 } };
};

const bakeOverNewYear: Story = async function* (desk) {
  const advance = { ...byTransfer("bancolombia"), downPaymentOrderDraft: "20000" };
  const { ordered } = await (await desk.anywhere()).sellAs([cake], advance);
  yield {
    what: "Somebody orders a cake for 80,000, and transfers 20,000",
    adds: { bancolombia: 20_000, capital: 20_000 },
    staysOpen: { bancolombia: 20_000, capital: 20_000 },
  };
  // The advance of last year counts towards the cost: 20,000 are there, so 15,000 of the 60,000 go
  // to capital and 45,000 are profit.
  const notice = await (await desk.online()).payForWork(ordered?.id ?? "", 1, "bancolombia");
  yield {
    what: `In the new year they transfer the rest: ${notice}`,
    adds: { bancolombia: 60_000, profit: 45_000, capital: 35_000 - 20_000 },
  };
};

export const madeToOrder = [
  ...[bake, payAtOnce, collectRestAtDoor, collectNothingAtDoor, payBeforeDoor],
  ...[payLater, cancel, bakeOverNewYear],
];
