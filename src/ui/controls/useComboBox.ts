import { type KeyboardEvent, useId, useState } from "react";
import { flushSync } from "react-dom";

/** The style of a row's button. The marked row looks as if it had the focus. */
export const COMBO_ROW_STYLE =
  "min-h-11 w-full rounded-control px-3 py-1.5 text-left -outline-offset-2 outline-ink hover:bg-surface-2 aria-selected:bg-surface-2 aria-selected:outline-2";

interface ComboBoxState {
  isListed: boolean;
  /** The text stands for no row yet. Enter then chooses the only one, or marks the first of several. */
  isOpenQuestion: boolean;
  /** Called when an arrow key is pressed in a field whose list is closed. */
  onOpen: () => void;
}

/**
 * A field with a list of what its text finds. The focus stays in the field: arrows mark a row, Enter chooses it, letters go on
 * with the text, and Tab leaves both.
 */
export function useComboBox({ isListed, isOpenQuestion, onOpen }: ComboBoxState) {
  const listId = useId();
  const [markedId, setMarkedId] = useState("");
  /** A list may follow the letters a little later. Enter means what is typed, so that the list is drawn for it first. */
  const [isAwaited, setIsAwaited] = useState(false);
  // Opened again, it begins anew: Enter would choose what somebody left before.
  if (!isListed && markedId) setMarkedId("");
  const mark = (row: HTMLElement | undefined) => {
    setMarkedId(row?.id ?? "");
    row?.scrollIntoView({ block: "nearest" });
  };

  const handleKey = (event: KeyboardEvent<HTMLInputElement>) => {
    const { key, nativeEvent } = event;
    if (!isListed && key === "ArrowDown") onOpen();
    if (!isListed || nativeEvent.isComposing) return;
    if (key === "Enter") flushSync(() => setIsAwaited(true));
    else setIsAwaited(false);
    const rows = [...(document.getElementById(listId)?.querySelectorAll<HTMLElement>('[role="option"]') ?? [])];
    const place = rows.findIndex(({ id }) => id === markedId);
    const [first, second] = rows;
    const marked = rows[place];
    if (key === "ArrowDown") mark(rows[place + 1] ?? first);
    else if (key === "ArrowUp") mark(rows.at(Math.max(place, 0) - 1));
    else if (key === "Enter" && marked) marked.click();
    else if (key === "Enter" && first && isOpenQuestion) {
      if (second) mark(first);
      else first.click();
    } else {
      if (key !== "Enter") setMarkedId("");
      return;
    }
    event.preventDefault();
  };

  return {
    /** Properties for the field, beside its own. */
    field: {
      role: "combobox",
      "aria-autocomplete": "list",
      "aria-expanded": isListed,
      "aria-controls": listId,
      "aria-activedescendant": markedId || undefined,
      onKeyDown: handleKey,
    },
    listId,
    /** A list that draws the text of a moment ago draws the present one now. */
    isAwaited,
    /** Properties for a row's button, by the key of its item. */
    getRow: (key: string) => {
      const id = `${listId}-${key}`;
      return { id, role: "option", "aria-selected": id === markedId, tabIndex: -1 };
    },
  } as const;
}

export type ComboBox = ReturnType<typeof useComboBox>;
