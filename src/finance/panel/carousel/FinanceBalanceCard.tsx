/*
 * Draws one account as a coloured card with its action buttons, balance, income, outgoings and a
 * small picture. The account's colour is normalized first, and the text colour is derived from the
 * result; the buttons and the picture tint themselves from that text colour. The card keeps no
 * state: a press calls the function that came with the action.
 */
import type { LucideIcon } from "lucide-react";
import { getContrastTextColor, normalizeHexColor } from "../../../core/rules/colours";
import { formatMoney } from "../../../core/rules/money";
import { ResponsiveNumber } from "../../../ui/feedback/ResponsiveNumber";
import { WholeText } from "../../../ui/feedback/WholeText";

export interface FinanceAccountCard {
  id: string;
  title: string;
  subtitle: string;
  color: string;
  balance: number;
  credits?: number;
  debits?: number;
  imageDataUrl?: string;
  imageUrl?: string;
  iconLabel?: string;
  /**
   * The label also serves as the React key, so two actions of one card must not share a label.
   */
  actions: readonly { label: string; icon: LucideIcon; action: () => void }[];
}

/**
 * The accounts menu falls back to this colour too, so an account without a usable colour has the
 * same one on its card and on its dot in the list.
 */
export const DEFAULT_CARD_COLOR = "#111827";

/** The balance of one account, what came in and went out, and its actions. */
export function FinanceBalanceCard({ card }: { card: FinanceAccountCard }) {
  // Missing credits or debits become 0, so both amounts are always drawn and the row keeps its
  // layout.
  const { title, subtitle, color, balance, credits = 0, debits = 0, actions } = card;
  // The fallback comes before the contrast is worked out. Otherwise the text colour would be
  // chosen for a ground that is not the one painted.
  const ground = normalizeHexColor(color) || DEFAULT_CARD_COLOR;
  return (
    <div
      style={{ background: ground, color: getContrastTextColor(ground) }}
      className="flex h-full min-h-52 flex-col rounded-sheet p-4"
    >
      <div className="flex flex-wrap justify-end gap-2">
        {actions.map(({ label, icon: Icon, action }) => (
          <button
            key={label}
            type="button"
            aria-label={label}
            title={label}
            onClick={action}
            className="grid size-11 place-items-center rounded-full bg-current/15 outline-current hover:bg-current/25"
          >
            <Icon size={18} aria-hidden />
          </button>
        ))}
      </div>
      <h3 className="mt-2 truncate font-semibold text-small uppercase">{title}</h3>
      <ResponsiveNumber align="left" value={formatMoney(balance)} className="font-bold text-amount tabular-nums" />
      <p className="text-small">{subtitle}</p>
      <div className="mt-auto flex items-end gap-4 pt-4">
        <Amount label="Ingresos" amount={credits} />
        <Amount label="Salidas" amount={debits} />
        <Picture {...card} />
      </div>
    </div>
  );
}

function Amount({ label, amount }: { label: string; amount: number }) {
  return (
    <p className="@container min-w-0 flex-1 text-caption">
      {label}
      <span className="block font-semibold text-body tabular-nums">
        <WholeText text={formatMoney(amount)} />
      </span>
    </p>
  );
}

function Picture({ imageDataUrl, imageUrl, iconLabel }: FinanceAccountCard) {
  // An empty `imageDataUrl` counts as missing too, so `imageUrl` gets its turn. The label appears
  // only when neither gives an image.
  const image = imageDataUrl || imageUrl;
  // Without image or label no element is drawn, which leaves its width to the two amounts.
  if (!image && !iconLabel) return null;
  return (
    <span
      aria-hidden
      className="ml-auto grid size-11 shrink-0 place-items-center overflow-hidden rounded-control bg-current/15 font-bold text-small"
    >
      {image ? <img src={image} alt="" draggable={false} className="size-full object-cover" /> : iconLabel}
    </span>
  );
}
