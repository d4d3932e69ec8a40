/*
 * Shows the answered authorization requests of a range of days, as a table on wide screens and as
 * cards on others. The logs and the days belong to the caller, and a changed day goes back through
 * `onDaysChange`; only the number of visible rows is kept here. `listAnsweredRequests` picks the
 * logs, `describeRow` turns the visible ones into texts, and both layouts draw those same rows, so
 * they can't differ in wording.
 */
import { useMemo, useState } from "react";
import { firstText } from "../../core/rules/text";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviDateField } from "../../ui/controls/QuorviDateField";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { useIsWideScreen } from "../../ui/useIsWideScreen";
import { AdminWindow } from "../AdminWindow";
import type { AdminWindowProps } from "../adminSections";
import { type DayRange, listAnsweredRequests } from "./approvalLists";
import { ANSWERS, formatRequestTime, getAuthorizationTypeLabel } from "./requestTexts";

interface ApprovalHistoryProps extends AdminWindowProps {
  authorizationLogs: readonly AuthorizationLog[];
  days: DayRange;
  /**
   * Receives only the day that changed, so the caller has to merge it into the range.
   */
  onDaysChange: (change: Partial<DayRange>) => void;
}

/** The list can cover years, so only a part of it is shown at a time. */
const ROWS_AT_ONCE = 100;

/** Lists who approved what, and what was done without asking. */
export function ApprovalHistory(props: ApprovalHistoryProps) {
  const { authorizationLogs, days, onDaysChange, restaurantMode, onClose } = props;
  // Grows by 100 with each press of the button. With 250 answers, 100 are shown, then 200, then
  // all 250, and the button disappears because 250 is not above the new limit of 300.
  const [rowCount, setRowCount] = useState(ROWS_AT_ONCE);
  const isWide = useIsWideScreen();
  // Depends on the identity of both values: a caller that passes a new `days` object at each
  // render makes the whole history be filtered again each time.
  const answered = useMemo(() => listAnsweredRequests(authorizationLogs, days), [authorizationLogs, days]);
  // Cut before it is described, so that rows out of view cost no formatting.
  const rows = answered.slice(0, rowCount).map(({ log, time }) => describeRow(log, time, restaurantMode));
  // The two take the same props. The capital letter matters, since JSX reads a lower-case name as
  // an HTML element.
  const List = isWide ? AnswerTable : AnswerCards;
  return (
    <AdminWindow id="auth-history" title="Historial de autorizaciones" onClose={onClose}>
      <div className="grid grid-cols-2 gap-3">
        <DayField label="Fecha inicial" value={days.from} onChange={(from) => onDaysChange({ from })} />
        <DayField label="Fecha final" value={days.to} onChange={(to) => onDaysChange({ to })} />
      </div>
      {rows.length > 0 ? <List rows={rows} /> : <EmptyPlace text="No hay historial con esos filtros." />}
      {answered.length > rowCount && (
        <QuorviSecondaryButton onClick={() => setRowCount(rowCount + ROWS_AT_ONCE)} className="self-center">
          Ver más
        </QuorviSecondaryButton>
      )}
    </AdminWindow>
  );
}

interface DayFieldProps {
  label: string;
  value: string;
  onChange: (day: string) => void;
}

/**
 * The label also serves as the title of the date picker's window; the value and its handler pass
 * through unchanged.
 */
function DayField({ label, ...field }: DayFieldProps) {
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <span className="font-medium text-small">{label}</span>
      <QuorviDateField modalTitle={label} placeholder="Sin fecha" {...field} />
    </div>
  );
}

/**
 * Derived from the function, so a field added to `describeRow` is at once known to both layouts.
 */
type AnswerRow = ReturnType<typeof describeRow>;

/**
 * Turns a log into what a row displays. A status without an entry in `ANSWERS` is displayed as
 * completed, so each row has a badge. Names are tried in order: the profile before the cashier and
 * the customer, and whoever approved before whoever rejected. A dash stands where none is found.
 */
function describeRow(log: AuthorizationLog, time: Date, restaurantMode: boolean) {
  const { id, type, status, profileName, cashierName, customerName, approvedBy, rejectedBy } = log;
  return {
    id,
    time: formatRequestTime(time),
    type: getAuthorizationTypeLabel(type, restaurantMode),
    profile: firstText(profileName, cashierName, customerName) || "-",
    answer: ANSWERS[status as keyof typeof ANSWERS] ?? ANSWERS.completed,
    administrator: firstText(approvedBy, rejectedBy) || "-",
  };
}

/**
 * Omits the headings of the table, so the administrator's name needs its own "Admin:" label here.
 */
function AnswerCards({ rows }: { rows: readonly AnswerRow[] }) {
  return (
    <ul className="flex flex-col gap-2">
      {rows.map(({ id, type, profile, time, answer, administrator }) => (
        <li key={id} className="flex items-start gap-3 rounded-card border border-line bg-surface p-3">
          <div className="wrap-break-word min-w-0 flex-1">
            <p className="font-semibold">{type}</p>
            <p>{profile}</p>
            <p className="text-muted text-small">{time}</p>
            <p className="text-muted text-small">{`Admin: ${administrator}`}</p>
          </div>
          <QuorviStatusBadge {...answer} />
        </li>
      ))}
    </ul>
  );
}

/**
 * In the order of the cells in `AnswerTable`, which are written out by hand: move or add both
 * together. The headings are also the React keys, so each must be unique.
 */
const COLUMNS = ["Fecha", "Tipo", "Perfil", "Estado", "Admin"];

function AnswerTable({ rows }: { rows: readonly AnswerRow[] }) {
  return (
    <table className="w-full text-left">
      <thead className="border-line border-b text-caption text-muted">
        <tr>
          {COLUMNS.map((heading) => (
            <th key={heading} scope="col" className="px-2 py-2 font-medium first:pl-0">
              {heading}
            </th>
          ))}
        </tr>
      </thead>
      <tbody className="divide-y divide-line">
        {rows.map(({ id, time, type, profile, answer, administrator }) => (
          <tr key={id} className="wrap-break-word [&>td]:px-2 [&>td]:py-2 [&>td]:first:pl-0">
            <td className="whitespace-nowrap tabular-nums">{time}</td>
            <td>{type}</td>
            <td>{profile}</td>
            <td>
              <QuorviStatusBadge {...answer} />
            </td>
            <td>{administrator}</td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
