/*
 * Shows the menu in a window with one sold-out button per dish, and a search by name. Each row is
 * described from the current restaurant and inventory, so a mark appears as soon as the props
 * contain it. The order of the rows is fixed by the marks found at opening, which are remembered
 * apart from the live ones.
 */
import { useMemo, useState } from "react";
import { createSearchMatcher } from "../../core/rules/search";
import type { Kitchen } from "../../goods/menu/dishRecipe";
import { SearchInput } from "../../ui/controls/SearchInput";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { MarkDish } from "./dishMarks";
import { describeDish } from "./dishStates";
import { listMenuItems } from "./menuItems";
import { SoldOutButton } from "./SoldOutButton";

/**
 * Takes restaurant and inventory directly instead of a whole hub, so it can be opened where there
 * is none.
 */
interface SoldOutWindowProps extends Kitchen {
  markDish: MarkDish;
  onClose: () => void;
}

/** The menu for whoever stands at the stove: what ran out is one tap away. */
export default function SoldOutWindow({ markDish, onClose, restaurant, inventory }: SoldOutWindowProps) {
  const [search, setSearch] = useState("");
  // Done again only when the data changes, not for each letter of the search. Every description
  // gets the full inventory, and not just its own dish.
  const dishes = useMemo(
    () => listMenuItems(inventory).map((dish) => describeDish(dish, { restaurant, inventory })),
    [restaurant, inventory],
  );
  /** Dishes that were sold out when the window opened. They stay on top, so that no row moves when it is pressed. */
  const [first] = useState(() => new Set(dishes.filter(({ isMarked }) => isMarked).map(({ productId }) => productId)));
  const matches = createSearchMatcher(search);
  // The search filters by name only and comes before the grouping, so the found dishes keep their
  // places relative to each other.
  const found = dishes.filter(({ name }) => matches(name));
  // Take A, B and C with B sold out at opening: the rows are B, A, C. Marking C, or taking B back,
  // changes their text and button but not this order. Grouping by the live `isMarked` would move a
  // row under the finger, and a second tap could hit another dish.
  const shown = [
    ...found.filter(({ productId }) => first.has(productId)),
    ...found.filter(({ productId }) => !first.has(productId)),
  ];
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="¿Qué se agotó?"
      maxWidth="sm:max-w-lg"
      mobileFull
      allowTouchScroll
      backLayerId="restaurant:sold-out"
      backLayerPriority={720}
      bodyClassName="flex flex-col gap-3 *:shrink-0"
    >
      <p className="text-muted text-small">
        Nadie puede pedir lo que marques: ni en caja, ni los meseros, ni los comensales.
      </p>
      <SearchInput
        label="Buscar plato o bebida"
        placeholder="Buscar plato o bebida"
        value={search}
        onSearch={setSearch}
      />
      {shown.length === 0 && <EmptyPlace title="No hay platos ni bebidas con ese nombre." />}
      <ul className="divide-y divide-line">
        {shown.map((dish) => (
          <li key={dish.productId} className="flex items-center gap-3 py-2">
            <span className="min-w-0 grow">
              <span className="block font-semibold">{dish.name}</span>
              <span className={`block text-small ${dish.isFine ? "text-muted" : "text-warn"}`}>{dish.text}</span>
            </span>
            <SoldOutButton dish={dish} markDish={markDish} />
          </li>
        ))}
      </ul>
    </QuorviModal>
  );
}
