/*
 * Draws one void as a list item, with its reason, its risks and the actions that fit its state.
 * The helpers of reversalQueue read the state, label, attempts and retry decision from the
 * operation, and the card turns them into an icon, a tone and buttons without keeping any state.
 * getReversalReason and ReversalRiskChips also serve the detail modal, so a change to either shows
 * in both places. What a button does is left to the parent's callbacks.
 */
import { CircleAlert, CircleCheck, Clock3, type LucideIcon, RefreshCw, ShieldAlert } from "lucide-react";
import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { STATE_TONES, STATUS_TONES } from "../../ui/controls/statusTones";
import type { OutboxOperation } from "../outboxTypes";
import { formatSyncCenterDate } from "./formatSyncCenterDate";
import {
  countAttempts,
  getReversalEntityLabel,
  getReversalReference,
  getReversalRetryDecision,
  getReversalRiskSignals,
  getReversalStatusLabel,
  getReversalSyncState,
  getReversalTime,
  type ReversalSyncState,
} from "./reversalQueue";

/**
 * The Record type demands an icon for each state, so a new ReversalSyncState fails to compile
 * until it has one here.
 */
const ICONS: Record<ReversalSyncState, LucideIcon> = {
  pending: Clock3,
  syncing: RefreshCw,
  failed: CircleAlert,
  manual_review: ShieldAlert,
  blocked: ShieldAlert,
  synced: CircleCheck,
};

/**
 * Counted in characters, after the fallback text is put in. CSS then clamps the paragraph to two
 * lines, so a narrow card may show less than these 150.
 */
const SHOWN_REASON = 150;

interface ReversalOperationCardProps {
  operation: OutboxOperation;
  isOnline: boolean;
  isRetrying: boolean;
  onSelect: (operation: OutboxOperation) => void;
  onRetry: (operation: OutboxOperation) => unknown;
  onMarkManualReview: (operation: OutboxOperation) => unknown;
}

export function ReversalOperationCard({ operation, isOnline, isRetrying, ...actions }: ReversalOperationCardProps) {
  const state = getReversalSyncState(operation);
  const label = getReversalStatusLabel(operation);
  // The sync button is drawn just for `pending` and `failed`, and may still be locked by this
  // decision or by a retry under way; its tooltip gives the decision's reason if there is one. In
  // any other state, such as `blocked`, the detail button stands alone.
  const decision = getReversalRetryDecision(operation, { isOnline });
  const attempts = countAttempts(operation);
  const Icon = ICONS[state];
  return (
    <li className="flex flex-col gap-3 rounded-card border border-line bg-surface p-3">
      <div className="flex items-start gap-3">
        <span
          className={`grid size-10 shrink-0 place-items-center rounded-control ${STATUS_TONES[STATE_TONES[state]]}`}
        >
          <Icon size={18} aria-hidden className={state === "syncing" ? "animate-spin" : ""} />
        </span>
        <div className="min-w-0 flex-1">
          <h3 className="wrap-anywhere font-semibold">{getReversalTitle(operation)}</h3>
          <p className="text-muted text-small">
            {label} · {formatSyncCenterDate(getReversalTime(operation))}
          </p>
        </div>
        <QuorviStatusBadge state={state} label={label} className="max-sm:hidden" />
      </div>
      <p className="line-clamp-2 wrap-anywhere text-small">
        {(getReversalReason(operation) || "Sin motivo registrado").slice(0, SHOWN_REASON)}
      </p>
      <ReversalRiskChips operation={operation} />
      <div className="flex flex-wrap items-center gap-2">
        <QuorviSecondaryButton onClick={() => actions.onSelect(operation)}>Detalle</QuorviSecondaryButton>
        {(state === "pending" || state === "failed") && (
          <QuorviSecondaryButton
            icon={RefreshCw}
            disabled={!decision.allowed || isRetrying}
            title={decision.reason || "Sincronizar reverso"}
            onClick={() => actions.onRetry(operation)}
          >
            {isRetrying ? "Sincronizando" : "Sincronizar ahora"}
          </QuorviSecondaryButton>
        )}
        {state === "failed" && (
          <QuorviSecondaryButton onClick={() => actions.onMarkManualReview(operation)}>
            Revision manual
          </QuorviSecondaryButton>
        )}
        {attempts > 0 && <span className="text-muted text-small tabular-nums">Intentos: {attempts}</span>}
      </div>
    </li>
  );
}

function getReversalTitle(operation: OutboxOperation): string {
  // An operation without a reference is titled by its label alone, so no bare "#" shows: `Pedido`
  // and `1042` give "Pedido #1042", `Pedido` and nothing give "Pedido".
  const reference = getReversalReference(operation);
  const label = getReversalEntityLabel(operation);
  return reference ? `${label} #${reference}` : label;
}

/** What the person wrote who voided it, else what went wrong. */
export function getReversalReason(operation: OutboxOperation): string {
  // The order matters: the payload's reason, then one on the operation itself, then the last
  // error, so that a sync failure doesn't hide the words of the person.
  return firstText(toFields(operation.payload).reason, toFields(operation).reason, operation.lastError);
}

export function ReversalRiskChips({ operation }: { operation: OutboxOperation }) {
  const signals = getReversalRiskSignals(operation);
  const chips = [
    { isOn: signals.envios99, label: "99Envios", tone: "violet" },
    { isOn: signals.stock, label: "Stock", tone: "warning" },
    { isOn: signals.payment, label: "Pago externo", tone: "danger" },
    { isOn: signals.remoteChanged, label: "Remoto cambio", tone: "info" },
    { isOn: signals.pendingEntity, label: "Entidad pendiente", tone: "neutral" },
  ] as const;
  // Several signals can be on together: stock and payment give the chips "Stock" and "Pago
  // externo", in the order of the table. With none on, a single "Bajo riesgo" chip takes their
  // place, so the row is never blank.
  const shown = chips.filter(({ isOn }) => isOn);
  return (
    <div className="flex flex-wrap gap-1.5">
      {shown.map(({ label, tone }) => (
        <QuorviStatusBadge key={label} label={label} tone={tone} />
      ))}
      {shown.length === 0 && <QuorviStatusBadge label="Bajo riesgo" tone="success" />}
    </div>
  );
}
