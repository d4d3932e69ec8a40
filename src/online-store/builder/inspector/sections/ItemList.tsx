/*
 * Draws an editable list whose state stays with the caller. Moving, removing and changing an entry
 * each build a new array and hand it to onChange, so the screen follows only when the caller
 * passes that array back as items. The fields of an entry come from the render function given as
 * children. The add button is a component of its own, because the caller makes the new entry and
 * knows the limit.
 */
import { ArrowDown, ArrowUp, Plus, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { PanelButton } from "../../controls/PanelButton";
import { SmallIconButton } from "../../controls/SmallIconButton";
import { changeItem, type ListedItem, moveItem } from "../itemIds";

interface ItemListProps<Item extends ListedItem> {
  /** Names an entry in a data attribute. */
  kind: "benefit" | "faq" | "form-field";
  noun: string;
  items: readonly Item[];
  onChange: (items: readonly Item[]) => void;
  /**
   * `change` takes just the fields that differ and merges them into this entry, leaving the others
   * as they are. `name` is the numbered noun, for labels that tell the entries apart.
   */
  children: (item: Item, change: (changes: Partial<Item>) => void, name: string) => ReactNode;
}

/**
 * Edits a list. The last entry can't be removed, since an empty list would get the first texts of a new section back.
 */
export function ItemList<Item extends ListedItem>({ kind, noun, items, onChange, children }: ItemListProps<Item>) {
  const move = (id: string, offset: -1 | 1) => {
    const moved = moveItem(items, id, offset);
    // The result is undefined at either end of the list or for an unknown id, and then the caller
    // hears nothing.
    if (moved) onChange(moved);
  };
  return (
    <ol className="flex flex-col gap-2">
      {items.map((item, place) => {
        const { id } = item;
        // Counts the place, not the id: once "faq-3" is moved to the top it is shown as number 1,
        // while its key and marks still carry "faq-3".
        const name = `${noun} ${place + 1}`;
        const mark = kind === "form-field" ? "data-premium-builder-form-field" : `data-premium-builder-${kind}-item`;
        return (
          <li key={id} {...{ [mark]: id }} className="flex flex-col gap-2 rounded-card border border-line p-2.5">
            <div className="flex items-center gap-0.5">
              <span className="min-w-0 flex-1 truncate font-medium text-small">{name}</span>
              <SmallIconButton
                icon={ArrowUp}
                name={`Subir ${name}`}
                {...{ [`data-premium-builder-${kind}-move-up`]: id }}
                disabled={place === 0}
                onClick={() => move(id, -1)}
              />
              <SmallIconButton
                icon={ArrowDown}
                name={`Bajar ${name}`}
                {...{ [`data-premium-builder-${kind}-move-down`]: id }}
                disabled={place === items.length - 1}
                onClick={() => move(id, 1)}
              />
              <SmallIconButton
                icon={Trash2}
                name={`Quitar ${name}`}
                {...{ [`data-premium-builder-${kind}-remove`]: id }}
                disabled={items.length <= 1}
                onClick={() => onChange(items.filter((other) => other.id !== id))}
              />
            </div>
            {children(item, (changes) => onChange(changeItem(items, id, changes)), name)}
          </li>
        );
      })}
    </ol>
  );
}

interface AddButtonProps {
  count: number;
  /** The most entries that the section can have. */
  most: number;
  marks?: Readonly<Record<`data-${string}`, string>>;
  onAdd: () => void;
  children: string;
}

export function AddButton({ count, most, marks, onAdd, children }: AddButtonProps) {
  // A list that already exceeds the limit counts as full too, for example 7 entries where 6 fit.
  const isFull = count >= most;
  return (
    <PanelButton
      {...marks}
      icon={Plus}
      disabled={isFull}
      title={isFull ? `Caben hasta ${most}` : undefined}
      onClick={onAdd}
    >
      {children}
    </PanelButton>
  );
}
