import { startTransition, useOptimistic } from "react";

/**
 * For a field that searches while somebody types: each letter is there at once. What it finds among thousands follows, and
 * never holds up the next one.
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
