import { CircleX, Search } from "lucide-react";
import { startTransition, useEffect, useOptimistic, useRef, useState } from "react";
import { armGhostClickGuard } from "../../ui/gestures/ghostClickGuard";

interface InventorySearchBoxProps {
  label: string;
  placeholder: string;
  searchTerm: string;
  setSearchTerm: (searchTerm: string) => void;
  /** Classes with the width of the open box. */
  openWidth: string;
}

/** An icon until somebody wants to search. It stays open while it holds a word. */
export function InventorySearchBox({
  label,
  placeholder,
  searchTerm,
  setSearchTerm,
  openWidth,
}: InventorySearchBoxProps) {
  const input = useRef<HTMLInputElement>(null);
  const [isFocused, setIsFocused] = useState(false);
  useLeaveSearch(input, isFocused);
  const [typedTerm, showTyped] = useOptimistic(searchTerm);
  // The letter shows at once: it doesn't wait for a list of ten thousands.
  const search = (term: string) =>
    startTransition(() => {
      showTyped(term);
      setSearchTerm(term);
    });
  const isOpen = isFocused || typedTerm !== "";
  const clear = () => {
    search("");
    input.current?.focus();
  };
  return (
    <div
      className={`relative h-11 shrink-0 rounded-control border border-line bg-surface focus-within:border-ink motion-safe:transition-[width] motion-safe:duration-150 ${isOpen ? openWidth : "w-11"}`}
    >
      <Search
        size={18}
        strokeWidth={1.8}
        aria-hidden
        className="pointer-events-none absolute top-3 left-3 text-muted"
      />
      <input
        ref={input}
        type="text"
        name="quorvi-inventory-search"
        aria-label={label}
        title={label}
        placeholder={isOpen ? placeholder : ""}
        enterKeyHint="search"
        autoComplete="off"
        autoCorrect="off"
        autoCapitalize="none"
        spellCheck={false}
        value={typedTerm}
        onFocus={() => setIsFocused(true)}
        onBlur={() => setIsFocused(false)}
        onChange={({ target }) => search(target.value)}
        className={`size-full rounded-control bg-transparent text-ellipsis text-input outline-none ${isOpen ? "px-10" : "cursor-pointer pl-11"}`}
      />
      {typedTerm && (
        <button
          type="button"
          aria-label="Borrar búsqueda"
          onClick={clear}
          className="absolute top-0 right-0 grid h-full w-10 place-items-center text-muted hover:text-ink"
        >
          <CircleX size={18} strokeWidth={1.8} aria-hidden />
        </button>
      )}
    </div>
  );
}

const KEYBOARD_CLOSED_PX = 80;

/** With the phone's keyboard goes the search: the first tap beside it only closes both, for the list moves meanwhile. */
function useLeaveSearch(input: React.RefObject<HTMLInputElement | null>, isFocused: boolean): void {
  useEffect(() => {
    if (!isFocused) return;
    const listening = new AbortController();
    const leave = () => input.current?.blur();
    const leaveByTap = (press: PointerEvent) => {
      const isInside = input.current?.parentElement?.contains(press.target as Node);
      if (isInside || press.pointerType === "mouse") return;
      armGhostClickGuard(press);
      leave();
    };
    const viewport = window.visualViewport;
    let height = viewport?.height ?? 0;
    const leaveWithKeyboard = () => {
      const grownBy = (viewport?.height ?? 0) - height;
      height += grownBy;
      if (grownBy > KEYBOARD_CLOSED_PX) leave();
    };
    window.addEventListener("pointerdown", leaveByTap, { capture: true, signal: listening.signal });
    viewport?.addEventListener("resize", leaveWithKeyboard, { signal: listening.signal });
    return () => listening.abort();
  }, [input, isFocused]);
}
