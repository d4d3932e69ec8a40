/*
 * Draws one change of the sync center as a card: icon, title, message, badges and buttons.
 * SyncCenterItemCard lays out the parts and passes all its props on to ItemButtons, which works
 * out the retry decision and calls the parent, while SyncRiskBadge turns the item's risk into one
 * badge. Status and its label come ready on the item, and the wording that depends on isRestaurant
 * comes from the syncCenterTexts helpers. Nothing is kept between renders.
 */
import {
  CircleAlert,
  CircleCheck,
  Clock3,
  CloudOff,
  HardDrive,
  type LucideIcon,
  RefreshCw,
  ShieldAlert,
} from "lucide-react";
import type { ReactNode } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { STATE_TONES, STATUS_TONES } from "../../ui/controls/statusTones";
import { formatSyncCenterDate } from "./formatSyncCenterDate";
import { getSyncCenterRetryDecision, type SyncCenterItem } from "./syncCenterItems";
import type { SyncCenterStatus } from "./syncCenterLabels";
import { getItemSubtitleForMode, getItemTitleForMode, getModuleLabelForMode } from "./syncCenterTexts";

/**
 * Each status needs an entry, or the file doesn't compile. `blocked`, `conflict` and
 * `manual_review` share the shield, so the icon alone doesn't tell them apart.
 */
const ICONS: Record<SyncCenterStatus, LucideIcon> = {
  pending: Clock3,
  offline_waiting: CloudOff,
  syncing: RefreshCw,
  synced: CircleCheck,
  failed: CircleAlert,
  blocked: ShieldAlert,
  conflict: ShieldAlert,
  manual_review: ShieldAlert,
  local_only: HardDrive,
};

/**
 * The detail modal takes these same callbacks, so a change here reaches both. What they return is
 * ignored.
 */
export interface SyncCenterItemActions {
  onRetryItem: (item: SyncCenterItem) => unknown;
  onMarkManualReview: (item: SyncCenterItem) => unknown;
  onCopyReport: (item: SyncCenterItem) => unknown;
}

interface SyncCenterItemCardProps extends SyncCenterItemActions {
  item: SyncCenterItem;
  isOnline: boolean;
  /** This or another change is on its way. */
  isSending: boolean;
  isRetrying: boolean;
  onSelect: (item: SyncCenterItem) => void;
  isRestaurant: boolean;
  stockRiskLabel: string;
  /** What a person can decide about a change that the cloud refused. */
  remedies?: ReactNode;
}

export function SyncCenterItemCard(props: SyncCenterItemCardProps) {
  // An item without an updatedAt shows its creation time instead, and one without a humanMessage
  // shows its description.
  const { item, isRestaurant, stockRiskLabel } = props;
  const Icon = ICONS[item.status];
  return (
    <article className="flex flex-col gap-3 rounded-card border border-line bg-surface p-3">
      <div className="flex items-start gap-3">
        <span
          className={`grid size-10 shrink-0 place-items-center rounded-control ${STATUS_TONES[STATE_TONES[item.status]]}`}
        >
          <Icon size={18} aria-hidden className={item.status === "syncing" ? "animate-spin" : ""} />
        </span>
        <div className="min-w-0 flex-1">
          <h4 className="wrap-anywhere font-semibold">{getItemTitleForMode(item, isRestaurant)}</h4>
          <p className="text-muted text-small">
            {getItemSubtitleForMode(item, isRestaurant)} - {formatSyncCenterDate(item.updatedAt || item.createdAt)}
          </p>
        </div>
      </div>
      <p className="line-clamp-2 wrap-anywhere">{item.humanMessage || item.description}</p>
      <div className="flex flex-wrap gap-1.5">
        <QuorviStatusBadge state={item.status} label={item.statusLabel} />
        <QuorviStatusBadge label={getModuleLabelForMode(item.module, isRestaurant)} />
        <SyncRiskBadge item={item} stockRiskLabel={stockRiskLabel} />
        {item.attempts > 0 && <QuorviStatusBadge label={`Intentos ${item.attempts}`} />}
      </div>
      <ItemButtons {...props} />
    </article>
  );
}

function ItemButtons({ item, isOnline, isSending, isRetrying, remedies, ...actions }: SyncCenterItemCardProps) {
  const decision = getSyncCenterRetryDecision(item, { isOnline });
  // A waiting change shows its retry button even when the decision forbids it, so that the locked
  // button can give the reason in its tooltip; any other status shows it only when a retry is
  // allowed. A `failed` item with a refused decision gets a locked button, a `conflict` with one
  // gets none.
  const isWaiting = ["pending", "offline_waiting", "failed"].includes(item.status);
  return (
    <div className="flex flex-wrap gap-2">
      <QuorviSecondaryButton onClick={() => actions.onSelect(item)}>Detalle</QuorviSecondaryButton>
      {(isWaiting || decision.allowed) && (
        <QuorviSecondaryButton
          icon={RefreshCw}
          loading={isRetrying}
          disabled={!decision.allowed || isSending}
          title={decision.reason || "Reintentar"}
          onClick={() => actions.onRetryItem(item)}
        >
          {isRetrying ? "Sincronizando" : "Reintentar"}
        </QuorviSecondaryButton>
      )}
      {item.status === "failed" && (
        <QuorviSecondaryButton onClick={() => actions.onMarkManualReview(item)}>Revision</QuorviSecondaryButton>
      )}
      {item.lastError && (
        <QuorviSecondaryButton onClick={() => actions.onCopyReport(item)}>Reporte</QuorviSecondaryButton>
      )}
      {remedies}
    </div>
  );
}

/**
 * `stock` has no entry because its label comes in from the parent as a prop.
 */
const RISK_LABELS: Partial<Record<SyncCenterItem["riskCode"], string>> = {
  envios99: "99Envios",
  permission: "Permiso",
  remote_changed: "Remoto cambio",
};

function SyncRiskBadge({ item, stockRiskLabel }: { item: SyncCenterItem; stockRiskLabel: string }) {
  const { riskCode, requiresManualReview } = item;
  // Manual review outranks the risk code, so its badge replaces the risk instead of joining it.
  // Otherwise `permission` gives "Permiso" in the warning tone, `stock` gives the parent's label
  // in that tone, and no code gives "Bajo riesgo" in the success tone.
  if (requiresManualReview) return <QuorviStatusBadge state="manual_review" label="Revision manual" />;
  const label = riskCode === "stock" ? stockRiskLabel : (RISK_LABELS[riskCode] ?? "Bajo riesgo");
  return <QuorviStatusBadge label={label} tone={riskCode ? "warning" : "success"} />;
}
