import type { ReactNode } from "react";
import { formatDateAndTime } from "../../../core/rules/dateTexts";
import { formatMoney } from "../../../core/rules/money";
import { toValidDate } from "../../../core/rules/text";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { CardList } from "../../../ui/longList/CardList";
import type { WalletMovement } from "../../wallets/walletMovements";

interface WalletMovementListProps {
  movements: readonly WalletMovement[];
  /** Shown instead of an order's number for movements without one. */
  numberPlaceholder: string;
  emptyText: string;
  /** Draws a movement's button at the end of its line. */
  renderAction?: (movement: WalletMovement) => ReactNode;
  /** Opens the sale or order behind a movement. */
  onOpen?: (movement: WalletMovement) => void;
}

/** Draws only the lines in sight, since an account can have thousands of movements a year. */
export function WalletMovementList(props: WalletMovementListProps) {
  const { movements, numberPlaceholder, emptyText, renderAction, onOpen } = props;
  if (!movements.length) return <EmptyPlace text={emptyText} />;
  return (
    <CardList items={movements} readKey={({ id }) => id}>
      {(movement) => (
        <div className="flex items-center rounded-card border border-line bg-surface">
          <MovementCard
            movement={movement}
            source={describeSource(movement, numberPlaceholder)}
            onOpen={movement.record && onOpen}
          />
          {renderAction?.(movement)}
        </div>
      )}
    </CardList>
  );
}

interface MovementCardProps {
  movement: WalletMovement;
  source: string;
  onOpen?: (movement: WalletMovement) => void;
}

function MovementCard({ movement, source, onOpen }: MovementCardProps) {
  const isCredit = movement.direction === "credit";
  const content = (
    <>
      <span className="wrap-anywhere min-w-0 flex-1">
        <span className="block font-medium">{movement.title}</span>
        <span className="block text-muted text-small">{source}</span>
        <span className="block text-muted text-small tabular-nums">
          {formatDateAndTime(toValidDate(movement.date))}
        </span>
      </span>
      <span className={`whitespace-nowrap font-semibold tabular-nums ${isCredit ? "text-good" : "text-bad"}`}>
        {isCredit ? "+" : "-"}
        {formatMoney(movement.amount)}
      </span>
    </>
  );
  const layout = "flex min-w-0 flex-1 items-center gap-3 p-3 text-left";
  if (!onOpen) return <div className={layout}>{content}</div>;
  return (
    <button type="button" onClick={() => onOpen(movement)} className={`${layout} rounded-card hover:bg-surface-2`}>
      {content}
    </button>
  );
}

/** A sale's detail already begins with its number, and a movement without a note only repeats the title there. */
function describeSource({ title, orderNumber = "", detail }: WalletMovement, numberPlaceholder: string): string {
  if (detail === title) return "";
  const isNumberNew = orderNumber && orderNumber !== numberPlaceholder && !detail.startsWith(orderNumber);
  return isNumberNew ? `${orderNumber} · ${detail}` : detail;
}
