/*
 * Checks the money in the accounts against the profit and capital that can be taken out, and
 * colours the result. The figures go through compareAccounts, whose parts are listed between the
 * total in the accounts and the expected sum, so a reader can follow the calculation downwards.
 * Only when a difference remains are the finance records searched for sources, which appear below
 * it. A second box shows the balance of deliveries and opens its history or a withdrawal through
 * the panel's show.
 */
import { ArrowUpFromLine, History } from "lucide-react";
import { formatMoney, roundMoney } from "../../../core/rules/money";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { type AccountsBalance, compareAccounts, type DifferenceSources, explainDifference } from "../accountsBalance";
import type { FinancePanel } from "../financePanel";

/**
 * Shows whether the money in the accounts matches what can be taken out. If it doesn't, somebody forgot to record a
 * movement.
 */
export function AccountsCheck({ panel: { figures, shell, show } }: { panel: FinancePanel }) {
  const balance = compareAccounts(figures);
  // The sign is dropped because the card states only how large the gap is. A difference of -3000
  // and one of 3000 look the same here.
  const difference = Math.abs(balance.difference);
  // Reads through the finance records, so it runs only when there is something to explain. A
  // balanced store gets an empty list, and Parts then renders nothing.
  const sources = difference > 0 ? listSources(explainDifference(shell.data.storeFinances)) : [];
  // Testing against exactly 0 works because compareAccounts has already rounded the difference.
  // Unrounded sums could leave a tiny remainder that turns the card red.
  const ground = difference ? "bg-bad-ground text-bad" : "bg-good-ground text-good";
  return (
    <section aria-label="Total en cuentas" className="flex flex-col gap-3">
      <div className={`rounded-card p-4 tabular-nums ${ground}`}>
        <p className="flex justify-between gap-3 font-semibold">
          Total en cuentas <span>{formatMoney(balance.inAccounts)}</span>
        </p>
        <Parts parts={listParts(balance)} />
        <p className="text-small">
          Ganancia + capital: {formatMoney(balance.available)}
          {difference > 0 && ` · Diferencia ${formatMoney(difference)}`}
        </p>
        <Parts parts={sources} />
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

type Part = [name: string, amount: number];

/**
 * Amounts that round to 0 are dropped, so a part without money takes up no row. The sign is
 * written separately from the absolute amount, which puts it in front of whatever formatMoney
 * returns. Names serve as React keys and must therefore differ within one list.
 */
function Parts({ parts }: { parts: readonly Part[] }) {
  return parts
    .filter(([, amount]) => roundMoney(amount) !== 0)
    .map(([name, amount]) => (
      <p key={name} className="flex justify-between gap-3 text-small">
        {name}
        <span className="whitespace-nowrap">
          {amount < 0 ? "-" : "+"}
          {formatMoney(Math.abs(amount))}
        </span>
      </p>
    ));
}

/** The known reasons why the accounts hold more or less than can be taken out. Most stores have none. */
function listParts(balance: AccountsBalance): Part[] {
  // Signs follow the sum in compareAccounts: what is owed or outdated is negated, the rest is
  // added. With forGuides at 12000 the row reads "Guías por comprar" with a minus; at -5000 it
  // reads "Guías de pedidos sin pagar" with a plus.
  const { collected, forCouriers, forGuides, forPurchases, outdatedOpenings } = balance;
  return [
    ["Contra entrega por recibir", collected],
    ["Domicilios por pagar", -forCouriers],
    [forGuides > 0 ? "Guías por comprar" : "Guías de pedidos sin pagar", -forGuides],
    ["Compras de la caja por registrar", forPurchases],
    ["Saldo inicial sin actualizar desde el cierre", -outdatedOpenings],
  ];
}

/** Movements that the books can't match with another one. */
function listSources({ byHand, unplaced }: DifferenceSources): Part[] {
  // The label follows the sign of unplaced: above 0, withdrawals without an account outweigh such
  // deposits, and below 0 it is the reverse. At exactly 0 the label doesn't matter, since Parts
  // drops the row.
  return [
    ["Ingresos y retiros manuales", byHand],
    [unplaced > 0 ? "Salidas sin cuenta" : "Entradas sin cuenta", unplaced],
  ];
}
