/*
 * Turns the store's wallets into two sheets, one with a row for each wallet and one with a row for
 * each movement. Both go through listWallets, so they name the same wallets in the same order.
 * Balances and totals are taken from the ledgers as they are, not added up again from the
 * movements.
 */
import { firstText } from "../../../core/rules/text";
import type { PaymentWalletLedger } from "../../wallets/walletLedgers";
import type { WalletLedger, WalletMovement } from "../../wallets/walletMovements";
import type { SheetRow } from "../worksheet";
import { formatSheetDate } from "./cells";

/** The store's accounts, and the balances of its carriers and couriers. */
export interface ExportedWallets {
  paymentWallets: readonly PaymentWalletLedger[];
  cashOnDeliveryWallet?: WalletLedger;
  deliveryWallet?: WalletLedger;
}

interface NamedWallet {
  name: string;
  method: string;
  ledger: WalletLedger;
}

/**
 * Accounts come first, then the carrier's wallet, then the couriers'. An optional wallet that is
 * missing is left out, whereas one with a balance of 0 still gets its row.
 */
function listWallets({ paymentWallets, cashOnDeliveryWallet, deliveryWallet }: ExportedWallets): NamedWallet[] {
  const wallets: NamedWallet[] = paymentWallets.map((ledger) => ({
    ledger,
    name: ledger.name,
    method: ledger.method || "-",
  }));
  if (cashOnDeliveryWallet) {
    wallets.push({ name: "Contra entrega", method: "Contra entrega", ledger: cashOnDeliveryWallet });
  }
  if (deliveryWallet) wallets.push({ name: "Domicilios", method: "Envio propio", ledger: deliveryWallet });
  return wallets;
}

export function buildWalletSummaryRows(wallets: ExportedWallets): SheetRow[] {
  const rows = listWallets(wallets).map(({ name, method, ledger }) => ({
    Cuenta: name,
    MetodoPago: method,
    Saldo: ledger.balance,
    Ingresos: ledger.credits,
    Salidas: ledger.debits,
    Movimientos: ledger.movements().length,
  }));
  return rows.length ? rows : [{ Estado: "Sin saldos financieros configurados" }];
}

export function buildWalletMovementRows(wallets: ExportedWallets): SheetRow[] {
  // Movements stay grouped by wallet, in the order their ledger gives them; they aren't sorted by
  // date across wallets.
  const rows = listWallets(wallets).flatMap(({ name, method, ledger }) =>
    ledger.movements().map((movement) => ({
      Fecha: formatSheetDate(movement.date),
      Cuenta: name,
      MetodoPago: method,
      Tipo: movement.direction === "credit" ? "Ingreso" : "Salida",
      Origen: movement.sourceType || "-",
      Referencia: getMovementReference(movement),
      Detalle: firstText(movement.detail, movement.title) || "-",
      Valor: movement.amount,
    })),
  );
  return rows.length ? rows : [{ Estado: "Sin movimientos de saldos financieros" }];
}

/**
 * The order number goes first, as people know it; the source key stands in when there is none.
 */
export const getMovementReference = ({ orderNumber, sourceKey }: WalletMovement) =>
  firstText(orderNumber, sourceKey) || "-";
