import { useState } from "react";

/** The object that was here before, as long as the new one says the same: what is drawn from it needn't be drawn again. */
export function useSame<Value>(value: Value): Value {
  const said = JSON.stringify(value);
  const [kept, keep] = useState({ said, value });
  if (kept.said === said) return kept.value;
  keep({ said, value });
  return value;
}
