import { ArrowDownToLine, ArrowUpFromLine, History, Settings } from "lucide-react";
import { isColombiaStore } from "../../../core/rules/storeCountry";
import { cashWallet } from "../../wallets/paymentWallets";
import type { PaymentWalletLedger } from "../../wallets/walletLedgers";
import type { FinancePanel } from "../financePanel";
import { FinanceAccountsCarousel } from "./FinanceAccountsCarousel";
import type { FinanceAccountCard } from "./FinanceBalanceCard";

/** Shows the store's accounts in the order that the person has chosen on this device. */
export function AccountsCarousel({ panel }: { panel: FinancePanel }) {
  const { activeStoreId } = panel.shell.settings;
  return (
    <FinanceAccountsCarousel
      // Starts over once the records are read, since the account that belongs in front may only appear then.
      key={String(panel.figures.known === "all")}
      cards={listFinanceBalanceCards(panel)}
      storageKey={`quorvi-finance-card-order:${activeStoreId || "store"}`}
    />
  );
}

function listFinanceBalanceCards(panel: FinancePanel): FinanceAccountCard[] {
  const wallets = panel.figures.paymentWallets.map((wallet) => describeWallet(wallet, panel));
  return panel.shell.settings.restaurantMode ? wallets : [describeCashOnDelivery(panel), ...wallets];
}

function describeCashOnDelivery({ shell, figures, show }: FinancePanel): FinanceAccountCard {
  const { balance, credits, debits } = figures.cashOnDeliveryWallet;
  return {
    id: "cash-on-delivery",
    title: "Saldo contra entrega",
    subtitle: "Entregas completadas y ajustes registrados.",
    color: "#6d28d9",
    balance,
    credits,
    debits,
    actions: [
      // Until the accounts are known, the money couldn't go into any of them.
      ...(figures.known === "all"
        ? [{ label: "Retirar", icon: ArrowUpFromLine, action: () => show({ cashOnDeliveryForm: "withdrawal" }) }]
        : []),
      { label: "Historial", icon: History, action: () => show({ cashOnDelivery: "history" }) },
      // The only setting concerns guides of 99Envios, which works in Colombia.
      ...(isColombiaStore(shell.settings.countryCode)
        ? [{ label: "Configurar", icon: Settings, action: () => show({ cashOnDeliveryForm: "settings" }) }]
        : []),
    ],
  };
}

const SUBTITLES: Partial<Record<string, string>> = {
  Transferencia: "Ventas por transferencia dirigidas a esta cuenta.",
  Efectivo: "Efectivo esperado en el negocio, sin las bases de caja.",
};

function describeWallet(wallet: PaymentWalletLedger, panel: FinancePanel): FinanceAccountCard {
  const { show, shell } = panel;
  const { id, name, method, color, iconLabel, imageDataUrl, imageUrl, balance, credits, debits, configurable } = wallet;
  const move = (direction: "credit" | "debit") => show({ walletMovement: { walletId: id, direction } });
  const deposit = { label: "Ingresar", icon: ArrowDownToLine, action: () => move("credit") };
  const configure = { label: "Configurar", icon: Settings, action: () => show({ walletAccount: wallet }) };
  // Of cash there is only the balance to set, which is for those who may enter money.
  const canConfigure = configurable && (id !== cashWallet.id || shell.settings.canRegisterWalletIncome);
  return {
    id,
    title: name,
    color,
    iconLabel,
    imageDataUrl,
    imageUrl,
    balance,
    credits,
    debits,
    subtitle: SUBTITLES[method] ?? "Pagos con tarjeta o pasarela.",
    actions: [
      ...(shell.settings.canRegisterWalletIncome ? [deposit] : []),
      { label: "Retirar", icon: ArrowUpFromLine, action: () => move("debit") },
      { label: "Historial", icon: History, action: () => show({ walletHistory: id }) },
      ...(canConfigure ? [configure] : []),
    ],
  };
}
