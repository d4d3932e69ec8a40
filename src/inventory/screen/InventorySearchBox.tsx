import { startTransition, useEffect, useOptimistic, useRef, useState } from "react";
import { SearchInput } from "../../ui/controls/SearchInput";
import { armGhostClickGuard } from "../../ui/gestures/ghostClickGuard";

interface InventorySearchBoxProps {
  label: string;
  placeholder: string;
  searchTerm: string;
  setSearchTerm: (searchTerm: string) => void;
}

/**
 * Shows an icon until somebody searches. The field stays open while it contains a text, and covers what is beside it.
 */
export function InventorySearchBox({ label, placeholder, searchTerm, setSearchTerm }: InventorySearchBoxProps) {
  const input = useRef<HTMLInputElement>(null);
  const [isFocused, setIsFocused] = useState(false);
  useLeaveSearch(input, isFocused);
  const [typedTerm, showTyped] = useOptimistic(searchTerm);
  // Typed letters appear at once, and don't wait for a list of tens of thousands.
  const search = (term: string) =>
    startTransition(() => {
      showTyped(term);
      setSearchTerm(term);
    });
  const isOpen = isFocused || typedTerm !== "";
  return (
    <div data-open={isOpen} className="relative flex size-11 shrink-0 justify-end">
      <SearchInput
        ref={input}
        type="text"
        name="quorvi-inventory-search"
        label={label}
        title={label}
        placeholder={isOpen ? placeholder : ""}
        value={typedTerm}
        onSearch={search}
        onFocus={() => setIsFocused(true)}
        onBlur={() => setIsFocused(false)}
        boxClassName={`h-11 shrink-0 rounded-control border border-line bg-surface focus-within:border-ink motion-safe:transition-[width] motion-safe:duration-150 ${isOpen ? "w-[min(16rem,58vw)]" : "w-11"}`}
        className={`size-full rounded-control bg-transparent text-input outline-none ${isOpen ? "px-10" : "cursor-pointer pl-11"}`}
      />
    </div>
  );
}

const KEYBOARD_CLOSED_PX = 80;

/**
 * Ends the search when the phone's keyboard closes. The first tap outside only closes both, because the list moves
 * meanwhile.
 */
function useLeaveSearch(input: React.RefObject<HTMLInputElement | null>, isFocused: boolean): void {
  useEffect(() => {
    if (!isFocused) return;
    const listening = new AbortController();
    const leave = () => input.current?.blur();
    const leaveByTap = (press: PointerEvent) => {
      const target = press.target as Element;
      if (input.current?.parentElement?.contains(target) || press.pointerType === "mouse") return;
      // If nothing was found, nothing moves either. So the button back to all products works with a single tap.
      if (!target.closest("[data-quorvi-empty-place]")) armGhostClickGuard(press);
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
