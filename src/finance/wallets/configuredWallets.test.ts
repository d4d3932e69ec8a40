import { expect, test } from "vitest";
import { listPaymentWallets } from "./configuredWallets";
import { pickPaymentWallet, pickSourceWallet } from "./paymentWallets";

const account = (id: string, fields: object) => ({ id, type: "payment_wallet", walletId: id, ...fields });

test("a store without accounts has its cash box, transfers in general and its card terminal", () => {
  expect(listPaymentWallets([]).map(({ id }) => id)).toEqual(["cash", "transfer_general", "card"]);
});

test("the newest record of an account counts, and movements are no accounts", () => {
  const wallets = listPaymentWallets([
    account("a1", { walletName: "Nequi de Ana", updatedAt: "2026-03-02", movementType: "wallet_config" }),
    account("a1", { walletName: "Nequi", updatedAt: "2026-03-01" }),
    account("a2", { walletName: "Ahorros", updatedAt: "2026-03-01" }),
    account("a3", { walletName: "Retiro", paymentWalletMovementType: "wallet_withdrawal" }),
    account("transfer_general", { walletName: "Cuenta de la tienda" }),
    { id: "f1", type: "expense", walletId: "a4" },
  ]);
  const names = ["Efectivo", "Cuenta de la tienda", "Tarjeta / pasarela", "Ahorros", "Nequi de Ana"];
  expect(wallets.map(({ name }) => name)).toEqual(names);
});

test.each([
  { name: "nequi ahorros", color: "#6d28d9", iconLabel: "NQ" },
  { name: "Nu", color: "#7c3aed", iconLabel: "NU" },
  { name: "Mi cuenta", color: "#1d4ed8", iconLabel: "MC" },
  { name: "Ahorros", color: "#1d4ed8", iconLabel: "AHOR" },
  { name: "¡!", color: "#1d4ed8", iconLabel: "BK" },
])("an account that is only called «$name» is $iconLabel on $color", ({ name, ...look }) => {
  expect(listPaymentWallets([account("a1", { name })]).at(-1)).toMatchObject({
    name,
    method: "Transferencia",
    ...look,
  });
});

test.each([
  { preferred: " a1 ", picked: "a1" },
  { preferred: "removed", picked: "transfer_general" },
  { preferred: "cash", picked: "transfer_general" },
])("a transfer to «$preferred» goes to $picked", ({ preferred, picked }) => {
  expect(
    pickPaymentWallet({ wallets: listPaymentWallets([account("a1", {})]), preferredWalletId: preferred })?.id,
  ).toBe(picked);
});

test.each([
  { cash: 10, transfer_general: 900, nequi: 500, source: "cash" },
  { cash: 0, transfer_general: 0, nequi: 500, source: "nequi" },
  { cash: -20, transfer_general: 900, nequi: 500, source: "transfer_general" },
  { cash: -20, transfer_general: 0, nequi: 0, source: "cash" },
])("of %o, money is taken out of $source", ({ source, ...balances }) => {
  const wallets = Object.entries(balances).map(([id, balance]) => ({ id, balance }));
  expect(pickSourceWallet(wallets)).toBe(source);
});
