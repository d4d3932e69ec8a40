import { startTransition, useOptimistic } from "react";

/**
 * Lets a search field show each letter at once. The search through thousands follows, and never holds up the next
 * letter.
 */
export function useTypedAhead(value: string, onSearch: (text: string) => void) {
  const [typed, setTyped] = useOptimistic(value);
  const search = (text: string) =>
    startTransition(() => {
      setTyped(text);
      onSearch(text);
    });
  return [typed, search] as const;
}
