/*
 * Tells what a cake made to order does to the accounts, up to its last payment, a cancellation or
 * a void. Each story is a generator that acts at the desk and then yields what happened and what
 * it adds, so the next act waits until the next step is asked for. An advance counts as capital;
 * once the work is paid in full, it gives way to the profit of 45,000 and the cake's 35,000.
 */
import type { Story } from "../month";
import { byTransfer, cake } from "./wishes";

const bake: Story = async function* (desk) {
  const { ordered } = await (await desk.anywhere()).sellAs([cake], { downPaymentOrderDraft: "30000" });
  const id = ordered?.id ?? "";
  yield {
    what: "Somebody orders a cake for 80,000, and pays 30,000",
    adds: { cash: 30_000, drawer: 30_000, capital: 30_000 },
  };
  // The share is of what is still owed: half of 80,000 - 30,000 is 25,000.
  await (await desk.online()).payForWork(id, 0.5);
  yield { what: "They pay the half of the rest", adds: { cash: 25_000, drawer: 25_000, capital: 25_000 } };
  let notice = await (await desk.anywhere()).changeWork(id, { statusId: "production" });
  yield { what: `The cake is being baked: ${notice}`, adds: {} };
  // Both advances leave the capital and 35,000 enters, which makes -20,000; with the profit of
  // 45,000 that equals the 25,000 paid.
  notice = await (await desk.online()).payForWork(id, 1);
  yield {
    what: `They pay the last 25,000, and the cake of 35,000 has earned 45,000: ${notice}`,
    adds: { cash: 25_000, drawer: 25_000, profit: 45_000, capital: 35_000 - 30_000 - 25_000 },
  };
  notice = await (await desk.anywhere()).changeWork(id, { statusId: "done" });
  yield { what: `The cake is done: ${notice}`, adds: {} };
};

const payAtOnce: Story = async function* (desk) {
  const { sold, ordered } = await (await desk.anywhere()).sellAs([cake], byTransfer("nequi"));
  yield {
    what: "Somebody orders a cake of 35,000, and transfers all 80,000",
    adds: { nequi: 80_000, profit: 45_000, capital: 35_000 },
  };
  const notice = await (await desk.anywhere()).changeWork(ordered?.id ?? "", { statusId: "done" });
  yield { what: `It is done: ${notice}`, adds: {} };
  // Though the cake is done, the void takes back exactly what the first step added.
  const answer = await (await desk.onceSent()).voidSale(sold?.id ?? "");
  yield { what: `It is ${answer}`, adds: { nequi: -80_000, profit: -45_000, capital: -35_000 } };
};

const cancel: Story = async function* (desk) {
  const advance = { ...byTransfer("nequi"), downPaymentOrderDraft: "30000" };
  const { ordered } = await (await desk.anywhere()).sellAs([cake], advance);
  yield { what: "Somebody orders a cake, and transfers 30,000", adds: { nequi: 30_000, capital: 30_000 } };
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
  // After a single advance of 20,000 the rest is 60,000: 45,000 of profit and 15,000 of capital.
  const notice = await (await desk.online()).payForWork(ordered?.id ?? "", 1);
  yield {
    what: `In the new year they pay the rest: ${notice}`,
    adds: { bancolombia: 60_000, profit: 45_000, capital: 35_000 - 20_000 },
  };
};

export const madeToOrder = [bake, payAtOnce, cancel, bakeOverNewYear];
