/*
 * Shows the accounts as a ring of cards with one in sight, together with buttons to step through
 * them and a menu to pick or sort them. The reorder hook supplies the sequence, and `shown`
 * records which card is in sight, where a drag stands and on which side the other of two cards
 * lies. Swipes, arrow keys and the step buttons all end in `step`, while the menu and the button
 * back to the start use `select`. From that state each card gets a position, which `CardPlace`
 * turns into a style and, where suitable, a transition.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { type CSSProperties, type KeyboardEvent, type ReactNode, useState } from "react";
import { useReorderableFilterBar } from "../../../ui/gestures/useReorderableFilterBar";
import { AccountsMenu } from "./AccountsMenu";
import { type CardSide, getCardPosition, getCardStyle } from "./cardPlaces";
import { useCardSwipe } from "./cardSwipe";
import { type FinanceAccountCard, FinanceBalanceCard } from "./FinanceBalanceCard";

interface FinanceAccountsCarouselProps {
  cards?: readonly FinanceAccountCard[];
  /** The key under which this device remembers the order. */
  storageKey?: string;
}

const NO_CARDS: readonly FinanceAccountCard[] = [];
/**
 * Spread last into a new state, this ends a drag and puts the cards back in line.
 */
const AT_REST = { offset: 0, isDragging: false };
/**
 * Keys that are not listed give undefined, so `stepByKey` leaves them alone.
 */
const STEP_KEYS: Partial<Record<string, CardSide>> = { ArrowLeft: -1, ArrowRight: 1 };

/** Shows one account at a time. A swipe, an arrow key or a button brings the next. */
export function FinanceAccountsCarousel({ cards = NO_CARDS, storageKey = "" }: FinanceAccountsCarouselProps) {
  // The menu puts this same id on its scrolling element, so hook and menu must get the identical
  // text.
  const listId = `finance-balance-card-menu:${storageKey || "default"}`;
  // The axis is vertical because the rows of the menu are what gets sorted, not the cards lying
  // side by side.
  const order = useReorderableFilterBar({ items: [...cards], listId, storageKey, axis: "y" });
  // The card in sight is remembered by id, not by index, so it stays in sight when the accounts
  // are sorted.
  const [shown, setShown] = useState({ id: "", otherSide: 1 as CardSide, ...AT_REST });
  const { orderedItems } = order;
  const count = orderedItems.length;
  // An id that is not found gives -1, which becomes 0. The first card therefore shows at the
  // start, and also when the one in sight is removed.
  const activeIndex = Math.max(
    0,
    orderedItems.findIndex(({ id }) => id === shown.id),
  );
  const active = orderedItems[activeIndex];
  const activeId = active?.id ?? "";
  // Setting state while rendering makes React render again at once. The condition stops that after
  // one round, since the ids are then equal; without cards both are empty and nothing is set.
  if (shown.id !== activeId) setShown({ ...shown, id: activeId });

  const select = (id: string) => setShown({ ...shown, id, ...AT_REST });
  /** Moves to the neighbouring card; 0 returns the dragged card to its place. */
  function step(direction: CardSide | 0): void {
    // Adding `count` keeps the index from going negative: with 4 cards, a step of -1 from index 0
    // gives (0 - 1 + 4) % 4 = 3, the last card.
    const id = orderedItems[(activeIndex + direction + count) % count]?.id ?? "";
    // The card that leaves goes out opposite to the step. With two cards, a step of 1 puts the old
    // one at -1. A step of 0 keeps the side, so a short drag glides back the way it came.
    const otherSide = direction ? (-direction as CardSide) : shown.otherSide;
    setShown({ id, otherSide, ...AT_REST });
  }
  const swipe = useCardSwipe({
    isEnabled: count > 1,
    // Dragging to the right gives a positive offset and uncovers the left side, so the other of
    // two cards has to lie at -1.
    onDrag: (offset) => setShown({ id: activeId, otherSide: offset > 0 ? -1 : 1, offset, isDragging: true }),
    onRelease: step,
  });
  const stepByKey = ({ key, target, currentTarget }: KeyboardEvent) => {
    const direction = STEP_KEYS[key];
    // Arrow keys count only while the carousel itself has the focus, not when they are pressed on
    // a button inside a card.
    if (direction && target === currentTarget) step(direction);
  };

  if (!active) return null;
  return (
    <div className="flex flex-col gap-3">
      <section
        aria-roledescription="carrusel"
        aria-label="Cuentas financieras"
        tabIndex={count > 1 ? 0 : undefined}
        onKeyDown={stepByKey}
        {...swipe}
        className="grid touch-pan-y touch-pinch-zoom select-none overflow-clip rounded-sheet"
      >
        {orderedItems.map((card, index) => (
          <CardPlace
            key={card.id}
            title={card.title}
            position={getCardPosition(index, { activeIndex, count, otherSide: shown.otherSide })}
            offset={shown.offset}
            isDragging={shown.isDragging}
          >
            <FinanceBalanceCard card={card} />
          </CardPlace>
        ))}
      </section>
      <div className="flex items-center gap-2">
        <button
          type="button"
          disabled={activeIndex === 0}
          onClick={() => select(orderedItems[0]?.id ?? "")}
          className={`px-2.5 font-medium ${BUTTON_STYLE}`}
        >
          Inicio
        </button>
        <div className="mx-auto flex items-center gap-1">
          <StepButton label="Cuenta anterior" icon={ChevronLeft} isDisabled={count < 2} onClick={() => step(-1)} />
          <p aria-live="polite" className="min-w-12 text-center text-muted text-small tabular-nums">
            {activeIndex + 1} de {count}
            <span className="sr-only">: {active.title}</span>
          </p>
          <StepButton label="Cuenta siguiente" icon={ChevronRight} isDisabled={count < 2} onClick={() => step(1)} />
        </div>
        <AccountsMenu listId={listId} order={order} activeId={activeId} onSelect={select} />
      </div>
    </div>
  );
}

/**
 * This stands below the component that uses it, which works because it is read only on rendering,
 * after the module has loaded.
 */
const BUTTON_STYLE =
  "min-h-11 rounded-control border border-line bg-surface enabled:hover:border-ink disabled:text-muted disabled:opacity-50";

interface StepButtonProps {
  label: string;
  icon: typeof ChevronLeft;
  isDisabled: boolean;
  onClick: () => void;
}

function StepButton({ label, icon: Icon, isDisabled, onClick }: StepButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      disabled={isDisabled}
      onClick={onClick}
      className={`grid w-11 place-items-center ${BUTTON_STYLE}`}
    >
      <Icon size={18} aria-hidden />
    </button>
  );
}

interface CardPlaceProps {
  title: string;
  position: number;
  offset: number;
  isDragging: boolean;
  children: ReactNode;
}

/** One card. All cards share a single grid cell, which is as high as the highest of them. */
function CardPlace({ title, position, offset, isDragging, children }: CardPlaceProps) {
  // The last position is kept so that the next one can be compared with it. The result stays in
  // force until the position changes again.
  const [place, setPlace] = useState({ position, isNear: true });
  // A card that moves to the other end of the row is hidden, or it would fly across the visible one.
  if (place.position !== position) setPlace({ position, isNear: Math.abs(position - place.position) <= 1 });
  // With 4 cards, a step forward from the first moves the last card from -1 to 2. That is a
  // distance of 3, so it jumps without a transition. During a drag no card has one, or it would
  // lag behind the finger.
  const glides = place.isNear && !isDragging;
  const style: CSSProperties = getCardStyle(position, offset);
  return (
    <article
      aria-roledescription="tarjeta"
      aria-label={title}
      aria-hidden={position !== 0}
      inert={position !== 0}
      style={style}
      className={`min-w-0 [grid-area:1/1] ${glides ? "transition-[transform,opacity] duration-200 ease-out motion-reduce:transition-none" : ""}`}
    >
      {children}
    </article>
  );
}
