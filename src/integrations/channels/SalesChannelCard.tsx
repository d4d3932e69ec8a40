/*
 * Draws one sales channel as a list item, so it has to stand inside a list. The channel's
 * availability picks the badge, while `canOpen` and `isLocked` decide whether the card ends in a
 * button or in a note that the channel comes later.
 */
import { Hourglass, Lock } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { channelAvailability, type SalesChannel } from "./salesChannels";

interface SalesChannelCardProps {
  channel: SalesChannel;
  /** The state of the channel for this store. It can be empty. */
  status?: string;
  /**
   * Not enough for a button by itself: the channel must also be open or locked. The panel passes
   * it for Mercado Libre even when that is switched off, and the card then still shows the note.
   */
  onOpen?: () => void;
}

export function SalesChannelCard({ channel, status, onOpen }: SalesChannelCardProps) {
  // With `onOpen`, an open channel gets the button to manage it, and a locked one gets a button
  // with a lock that tells which access is needed. The name goes into the accessible label of open
  // channels because their visible text is the same on every card.
  const { name, shortName, description, capabilityLabels, availability, canOpen, isLocked } = channel;
  const { label, tone } = channelAvailability[availability];
  return (
    <li className="flex flex-col gap-3 rounded-card border border-line bg-surface p-4">
      <div className="flex flex-wrap items-start justify-between gap-2">
        <span
          aria-hidden
          className="grid h-11 min-w-11 place-items-center rounded-control bg-surface-2 px-1.5 font-semibold text-caption"
        >
          {shortName}
        </span>
        <QuorviStatusBadge tone={tone}>{label}</QuorviStatusBadge>
      </div>
      <div>
        <h4 className="font-semibold">{name}</h4>
        <p className="text-muted text-small">{description}</p>
      </div>
      {capabilityLabels.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {capabilityLabels.map((capability) => (
            <li key={capability} className="rounded-full border border-line px-2 py-0.5 text-caption text-muted">
              {capability}
            </li>
          ))}
        </ul>
      )}
      {status && (
        <p role="status" className="text-small tabular-nums">
          {status}
        </p>
      )}
      {onOpen && (canOpen || isLocked) ? (
        <QuorviSecondaryButton
          icon={isLocked ? Lock : undefined}
          onClick={onOpen}
          aria-label={canOpen ? `Administrar ${name}` : undefined}
          className={`mt-auto w-full ${isLocked ? "border-transparent bg-warn-ground text-warn" : ""}`}
        >
          {canOpen ? "Administrar" : "Ver acceso necesario"}
        </QuorviSecondaryButton>
      ) : (
        <p className="mt-auto flex items-center gap-2 rounded-control bg-surface-2 px-3 py-2.5 text-muted text-small">
          <Hourglass size={16} aria-hidden className="shrink-0" />
          Preparado para una fase posterior
        </p>
      )}
    </li>
  );
}
