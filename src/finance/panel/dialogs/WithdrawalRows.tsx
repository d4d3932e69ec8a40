import { Trash2 } from "lucide-react";
import { useState } from "react";
import { formatDateAndTime } from "../../../core/rules/dateTexts";
import { formatMoney } from "../../../core/rules/money";
import { firstText } from "../../../core/rules/text";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { useIsWideScreen } from "../../../ui/useIsWideScreen";
import type { Withdrawal } from "../operations/withdrawalHistory";

interface WithdrawalRowsProps {
  rows: readonly Withdrawal[];
  onDelete: (withdrawal: Withdrawal) => void;
  /** Opens the debts for a payment of a debt. It can only be taken back there, or the debt would stay paid. */
  onOpenDebts: () => void;
}

/** The list can span years, and nobody scrolls through all of it at once. */
const ROWS_AT_ONCE = 100;

export function WithdrawalRows({ rows, ...actions }: WithdrawalRowsProps) {
  const [rowCount, setRowCount] = useState(ROWS_AT_ONCE);
  const List = useIsWideScreen() ? WithdrawalTable : WithdrawalCards;
  if (!rows.length) return <EmptyPlace text="No hay retiros registrados." />;
  return (
    <>
      <List rows={rows.slice(0, rowCount)} {...actions} />
      {rows.length > rowCount && (
        <QuorviSecondaryButton onClick={() => setRowCount(rowCount + ROWS_AT_ONCE)} className="self-center">
          Ver más
        </QuorviSecondaryButton>
      )}
    </>
  );
}

function WithdrawalCards({ rows, onDelete, onOpenDebts }: WithdrawalRowsProps) {
  return (
    <ul className="flex flex-col gap-2">
      {rows.map((withdrawal) => (
        <li
          key={withdrawal.record.id}
          className="flex items-center gap-2 rounded-card border border-line bg-surface py-1 pr-1 pl-3"
        >
          <div className="wrap-anywhere min-w-0 flex-1 py-2">
            <p className="font-medium">{withdrawal.reason}</p>
            <p className="text-muted text-small">{getProfileName(withdrawal)}</p>
            <p className="text-muted text-small tabular-nums">{formatDateAndTime(withdrawal.moment)}</p>
            {isDebtPayment(withdrawal) && <DebtLink onPress={onOpenDebts} />}
          </div>
          <p className="whitespace-nowrap pr-2 font-semibold tabular-nums">{formatMoney(withdrawal.amount)}</p>
          {!isDebtPayment(withdrawal) && <DeleteButton onPress={() => onDelete(withdrawal)} />}
        </li>
      ))}
    </ul>
  );
}

function WithdrawalTable({ rows, onDelete, onOpenDebts }: WithdrawalRowsProps) {
  return (
    <table className="w-full text-left">
      <thead className="border-line border-b text-caption text-muted">
        <tr className="[&>th]:px-2 [&>th]:py-2 [&>th]:font-medium">
          <th scope="col">Fecha</th>
          <th scope="col">Administrador</th>
          <th scope="col">Motivo</th>
          <th scope="col" className="text-right">
            Monto
          </th>
          <th scope="col" className="w-px">
            Acción
          </th>
        </tr>
      </thead>
      <tbody className="divide-y divide-line">
        {rows.map((withdrawal) => (
          <tr key={withdrawal.record.id} className="[&>td]:px-2 [&>td]:py-1">
            <td className="whitespace-nowrap tabular-nums">{formatDateAndTime(withdrawal.moment)}</td>
            <td className="wrap-anywhere">{getProfileName(withdrawal)}</td>
            <td className="wrap-anywhere">
              {withdrawal.reason}
              {isDebtPayment(withdrawal) && <DebtLink onPress={onOpenDebts} />}
            </td>
            <td className="whitespace-nowrap text-right font-semibold tabular-nums">
              {formatMoney(withdrawal.amount)}
            </td>
            <td>{!isDebtPayment(withdrawal) && <DeleteButton onPress={() => onDelete(withdrawal)} />}</td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}

const isDebtPayment = ({ record }: Withdrawal): boolean => firstText(record.debtId) !== "" && !record.isDebtGone;

function DebtLink({ onPress }: { onPress: () => void }) {
  return (
    <button
      type="button"
      onClick={onPress}
      className="block min-h-9 text-left text-small underline underline-offset-2 pointer-coarse:min-h-11"
    >
      Se deshace en la deuda
    </button>
  );
}

function DeleteButton({ onPress }: { onPress: () => void }) {
  return (
    <button
      type="button"
      aria-label="Borrar retiro"
      onClick={onPress}
      className="grid size-11 shrink-0 place-items-center rounded-control text-muted hover:bg-bad-ground hover:text-bad"
    >
      <Trash2 size={18} aria-hidden />
    </button>
  );
}

const getProfileName = ({ record }: Withdrawal) => firstText(record.profileName) || "Admin";
