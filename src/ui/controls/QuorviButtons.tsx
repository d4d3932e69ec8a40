import type { ButtonHTMLAttributes, ComponentType, MouseEvent } from "react";
import { isBusyButtonLabel } from "./busyLabel";
import { useClickGuard } from "./useClickGuard";

export interface QuorviButtonProps extends Omit<ButtonHTMLAttributes<HTMLButtonElement>, "onClick"> {
  /** May return a promise: the button is busy until it settles. */
  onClick?: (event: MouseEvent<HTMLButtonElement>) => unknown;
  loading?: boolean;
  autoLoading?: boolean;
  icon?: ComponentType<{ size?: number; className?: string }>;
  iconSize?: number;
}

const SHAPE =
  "inline-flex min-h-11 min-w-0 items-center justify-center gap-2 rounded-control border px-4 py-2 font-semibold disabled:cursor-not-allowed";

/**
 * The one main action of a screen, of a window or of a card, in the store's colour. What takes something away has the
 * class `bg-bad`; black is for what is chosen, and no button's.
 */
export function QuorviPrimaryButton(props: QuorviButtonProps) {
  return <QuorviButton {...props} isMain />;
}

/** Any other action: cancel, clear, back. */
export function QuorviSecondaryButton(props: QuorviButtonProps) {
  return <QuorviButton {...props} isMain={false} />;
}

const SECONDARY_COLOURS = "border-line bg-surface text-ink enabled:hover:border-ink disabled:text-muted";

/** A button that is the main action only at times. It stays the same element, and so keeps the focus. */
export function QuorviButton({ isMain, className = "", ...props }: QuorviButtonProps & { isMain: boolean }) {
  const colours = isMain ? choosePrimaryColours(className) : SECONDARY_COLOURS;
  return <ActionButton {...props} className={`${SHAPE} ${colours} ${className}`} />;
}

const OWN_GROUND = /(^|\s)!?bg-/;
const LIGHT_GROUND = /(^|\s)!?bg-(app|surface|[a-z]+-ground)\b/;
const OWN_WRITING = /(^|\s)!?text-(app|surface|ink|muted|line|brand|on-brand|good|warn|bad|current|transparent|\[)/;

/** A caller's own colours replace the button's: two classes for one property would leave it to chance which one wins. */
function choosePrimaryColours(className: string): string {
  const hasOwnGround = OWN_GROUND.test(className);
  const writing = hasOwnGround ? (LIGHT_GROUND.test(className) ? "text-ink" : "text-app") : "text-on-brand";
  return [
    // Buyers' pages draw a line around a colour that is as light as they are.
    hasOwnGround ? "border-transparent" : "border-[color:var(--store-primary-line,transparent)] bg-brand",
    "enabled:hover:opacity-90 disabled:border-line disabled:bg-surface-2 disabled:text-muted",
    !OWN_WRITING.test(className) && writing,
  ]
    .filter(Boolean)
    .join(" ");
}

function ActionButton({
  children,
  onClick,
  disabled = false,
  loading = false,
  autoLoading = true,
  icon: Icon,
  iconSize = 18,
  type = "button",
  ...attributes
}: QuorviButtonProps) {
  const { pending, handleClick } = useClickGuard(onClick, { blocked: disabled || loading, enabled: autoLoading });
  const isBusy = loading || pending || isBusyButtonLabel(children);
  return (
    <button {...attributes} type={type} onClick={handleClick} disabled={disabled || isBusy} aria-busy={isBusy}>
      {isBusy ? <BusySpinner /> : Icon && <Icon size={iconSize} className="shrink-0" />}
      {children}
    </button>
  );
}

export function BusySpinner() {
  return (
    <span
      aria-hidden
      className="quorvi-busy-spinner size-4 shrink-0 rounded-full border-2 border-current border-t-transparent"
    />
  );
}
