import { expect, test } from "vitest";
import { getFinanceBalanceType, isFinanceIncome, isWalletFinanceRecord } from "./financeMovements";

test.each([
  { record: { type: "capital" }, account: "capital", isIncome: false, isWallet: false },
  { record: { type: "expense" }, account: "profit", isIncome: false, isWallet: false },
  { record: { withdrawalType: " ", balanceType: "Capital ", type: "profit" }, account: "capital" },
  { record: { type: "profit", financeDirection: "inflow" }, account: "profit", isIncome: true },
  { record: { type: "payment_wallet", financeDirection: "income" }, account: "profit", isIncome: true, isWallet: true },
  { record: { type: "cash_on_delivery_wallet" }, account: "profit", isWallet: false },
  { record: { scope: "CASH_ON_DELIVERY_WALLET", type: "x" }, account: "profit", isWallet: true },
])("$record belongs to $account", ({ record, account, isIncome = false, isWallet = false }) => {
  expect([getFinanceBalanceType(record), isFinanceIncome(record), isWalletFinanceRecord(record)]).toEqual([
    account,
    isIncome,
    isWallet,
  ]);
});
