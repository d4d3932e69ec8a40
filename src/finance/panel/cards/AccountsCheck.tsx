import { ArrowUpFromLine, History } from "lucide-react";
import { formatMoney } from "../../../core/rules/money";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import type { FinanceRecord } from "../../records/financeRecord";
import { type AccountsBalance, compareAccounts, sumUnplacedMoney } from "../accountsBalance";
import type { FinancePanel } from "../financePanel";

/** What lies in the accounts is what can be taken out; else somebody forgot to note where money went. */
export function AccountsCheck({ panel: { figures, shell, show } }: { panel: FinancePanel }) {
  const balance = compareAccounts(figures);
  const difference = Math.abs(balance.difference);
  const explanation = difference > 0 && explainDifference(balance.difference, shell.data.storeFinances);
  const ground = difference ? "bg-bad-ground text-bad" : "bg-good-ground text-good";
  return (
    <section aria-label="Total en cuentas" className="flex flex-col gap-3">
      <div className={`rounded-card p-4 tabular-nums ${ground}`}>
        <p className="flex justify-between gap-3 font-semibold">
          Total en cuentas <span>{formatMoney(balance.inAccounts)}</span>
        </p>
        {listParts(balance).map(([name, amount]) => (
          <p key={name} className="flex justify-between gap-3 text-small">
            {name}
            <span className="whitespace-nowrap">
              {amount < 0 ? "-" : "+"}
              {formatMoney(Math.abs(amount))}
            </span>
          </p>
        ))}
        <p className="text-small">
          Ganancia + capital: {formatMoney(balance.available)}
          {difference > 0 && ` · Diferencia ${formatMoney(difference)}`}
        </p>
        {explanation && <p className="text-small">{explanation}</p>}
      </div>
      <div className="flex items-center gap-2 rounded-card border border-line bg-surface p-3">
        <p className="min-w-0 flex-1">
          Domicilios: <span className="font-semibold tabular-nums">{formatMoney(figures.deliveryWallet.balance)}</span>
          <span className="block text-muted text-small">Envíos propios sin guía externa.</span>
        </p>
        <QuorviSecondaryButton
          icon={History}
          aria-label="Historial de domicilios"
          title="Historial de domicilios"
          onClick={() => show({ delivery: "history" })}
          className="w-11 px-0!"
        />
        <QuorviSecondaryButton
          icon={ArrowUpFromLine}
          aria-label="Retirar domicilios"
          title="Retirar domicilios"
          onClick={() => show({ deliveryForm: "withdrawal" })}
          className="w-11 px-0!"
        />
      </div>
    </section>
  );
}

/** Why the accounts hold more or less than can be taken out. Most stores have none of it. */
function listParts({ collected, forCouriers, forGuides, openingBalances }: AccountsBalance): [string, number][] {
  const parts: [string, number][] = [
    ["Contra entrega por recibir", collected],
    ["Domicilios por pagar", -forCouriers],
    [forGuides > 0 ? "Guías por comprar" : "Guías de pedidos sin pagar", -forGuides],
    ["Saldos iniciales", -openingBalances],
  ];
  return parts.filter(([, amount]) => Math.round(amount) !== 0);
}

/** Empty where it comes from something else. */
function explainDifference(difference: number, finances: readonly FinanceRecord[]): string {
  const unplaced = sumUnplacedMoney(finances);
  if (Math.round(unplaced) === 0 || unplaced > 0 !== difference > 0) return "";
  const amount = formatMoney(Math.min(Math.abs(unplaced), Math.abs(difference)));
  return unplaced > 0
    ? `${amount} salieron sin decir de qué cuenta. Regístralos como retiro de la cuenta que los pagó.`
    : `${amount} llegaron sin decir a qué cuenta. Regístralos como ingreso de la cuenta que los recibió.`;
}
