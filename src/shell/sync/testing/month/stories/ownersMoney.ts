/*
 * Plays what the owner does with the money apart from selling: buying stock, paying and cancelling
 * purchases, borrowing, lending and withdrawing. Stock is paid out of capital, so a purchase costs
 * no profit. Loans leave the figures alone when they are made, and count when money is paid on
 * them. Withdrawals and payments name the source they draw on, or fall back on profit for a debt.
 * The steps build on each other, since a correction or removal acts on a payment made before.
 */
import type { Story } from "../month";
import { byTransfer, lamp } from "./wishes";

const buySugar: Story = async function* (desk) {
  const sugar = { productId: "sugar" };
  // The purchase is spread last, so it may add terms such as credit. Without a paymentStatus it is
  // paid at once, in cash.
  const buy = async (purchase: object) =>
    (await desk.anywhere()).createSupplierPurchase({ supplierId: "sup", ...purchase });
  await (await desk.anywhere()).saveSupplier({ id: "sup", name: "Dulces del Sur" });
  await buy({ items: [{ ...sugar, quantity: 20, unitCost: 3_500 }] });
  yield {
    what: "20 bags of sugar come in at 3,500, and are paid from the cash box",
    adds: { cash: -70_000, capital: -70_000, stock: 70_000 },
  };
  // The same object stands in the list twelve times, one for each bag.
  await (await desk.anywhere()).sellAs(Array(12).fill(sugar), {});
  // The oldest bags go first, at what they had cost: 30,000 + 7,000 = 37,000. That leaves 60,000 -
  // 37,000 = 23,000 of profit.
  const cost = 10 * 3_000 + 2 * 3_500;
  yield {
    what: "12 bags are sold for 5,000 each: the ten that had cost 3,000, and two of the others",
    adds: { cash: 60_000, drawer: 60_000, profit: 60_000 - cost, capital: cost, stock: -cost },
  };
  const { payable } = await buy({ items: [{ ...sugar, quantity: 10, unitCost: 4_000 }], paymentStatus: "credit" });
  yield { what: "Another 10 come in at 4,000, to be paid later", adds: { stock: 40_000 } };
  // The 40,000 owed are paid as 15,000 and 25,000. Money moves at the payments, not when the bags
  // come in, and the unpaid part isn't listed as open.
  await (await desk.anywhere()).paySupplierPayable(payable?.id ?? "", { amount: 15_000 });
  yield { what: "15,000 of them are paid", adds: { cash: -15_000, capital: -15_000 }, staysOpen: {} };
  await (await desk.anywhere()).paySupplierPayable(payable?.id ?? "", { amount: 25_000 });
  yield { what: "In the new year the other 25,000 are paid", adds: { cash: -25_000, capital: -25_000 } };
};

const buyWrongCoffee: Story = async function* (desk) {
  const order = { supplierId: "mill", items: [{ productId: "coffee", quantity: 20, unitCost: 900 }] };
  await (await desk.anywhere()).saveSupplier({ id: "mill", name: "Café del Norte" });
  const { purchase: paid } = await (await desk.anywhere()).createSupplierPurchase(order);
  yield { what: "20 bags of coffee come in at 900, paid", adds: { cash: -18_000, capital: -18_000, stock: 18_000 } };
  // The purchase itself is passed, not its id. As it was paid, its 20 x 900 = 18,000 come back to
  // cash and capital while the bags leave the stock.
  await (await desk.online()).cancelSupplierPurchase(paid);
  yield { what: "They weren't paid", adds: { cash: 18_000, capital: 18_000, stock: -18_000 } };
  const credit = { ...order, paymentStatus: "credit" };
  const { purchase: owed } = await (await desk.anywhere()).createSupplierPurchase(credit);
  yield { what: "The 20 bags are owed", adds: { stock: 18_000 } };
  // Nothing was paid for this one, so cancelling it moves the stock alone.
  await (await desk.online()).cancelSupplierPurchase(owed);
  yield { what: "They never came", adds: { stock: -18_000 } };
};

const payBank: Story = async function* (desk) {
  const terms = { mode: "credit", totalInstallments: 12, annualRate: 2 } as const;
  await (await desk.anywhere()).borrow(1_200_000, terms);
  yield { what: "The bank lends 1,200,000 for a year, at 2 % a month", adds: {} };
  // Without a source the payment comes out of the profit.
  await (await desk.anywhere()).payDebt(60_000);
  yield { what: "It gets 60,000 out of the profit", adds: { cash: -60_000, profit: -60_000 } };
  // Takes the new amount, not the difference. 60,000 were counted before, so 10,000 more leave.
  await (await desk.anywhere()).correctPayment(70_000);
  yield { what: "It was 70,000", adds: { cash: -10_000, profit: -10_000 } };
  await (await desk.anywhere()).payDebt(30_000, { source: "capital" });
  yield { what: "It gets 30,000 out of the capital", adds: { cash: -30_000, capital: -30_000 } };
  // Takes back the 30,000 from capital, and leaves the corrected 70,000 as they are.
  await (await desk.anywhere()).takeBackPayment();
  yield { what: "They never left", adds: { cash: 30_000, capital: 30_000 } };
};

const lendMoney: Story = async function* (desk) {
  const terms = { direction: "charge", mode: "credit", totalInstallments: 1, annualRate: 3 } as const;
  await (await desk.anywhere()).borrow(200_000, { id: "luis", name: "Luis", ...terms });
  yield { what: "Luis has borrowed 200,000 for a month, at 3 %", adds: {} };
  // The source splits the sum: 200,000 return to capital, and the 3 % on them, 6,000, are profit.
  await (await desk.anywhere()).payDebt(206_000, { debtId: "luis", source: "capital_interest" });
  yield { what: "He pays them back", adds: { cash: 206_000, capital: 200_000, profit: 6_000 } };
};

const withdraw: Story = async function* (desk) {
  await (await desk.anywhere()).sellAs([lamp, lamp, lamp, lamp], byTransfer("nequi"));
  yield {
    what: "Four lamps of 50,000 are sold for 90,000 each",
    adds: { nequi: 360_000, profit: 160_000, capital: 200_000, stock: -200_000 },
  };
  // The same sum leaves the account and the profit, so capital keeps the 200,000 that the lamps
  // had cost.
  let notice = await (await desk.anywhere()).withdraw("profit", 31_000, "nequi");
  yield { what: `The rent leaves the account: ${notice}`, adds: { nequi: -31_000, profit: -31_000 } };
  notice = await (await desk.anywhere()).withdraw("capital", 42_000, "cash");
  yield { what: `42,000 of the capital leave the cash box: ${notice}`, adds: { cash: -42_000, capital: -42_000 } };
  // The withdrawal is named by its amount, so it has to be the 42,000 taken above.
  notice = await (await desk.anywhere()).deleteWithdrawal(42_000);
  yield { what: `They didn't: ${notice}`, adds: { cash: 42_000, capital: 42_000 } };
};

export const ownersMoney = [buySugar, buyWrongCoffee, payBank, lendMoney, withdraw];
