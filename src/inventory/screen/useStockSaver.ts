import { useLayoutEffect, useRef, useState } from "react";
import { createStockSaver, type SaveStockChange, type StockKeeper } from "../stock/saveStockChange";

/** One for the whole screen: all its windows wait for each other. It stays the same function. */
export function useStockSaver(keeper: StockKeeper): SaveStockChange {
  const latest = useRef(keeper);
  useLayoutEffect(() => {
    latest.current = keeper;
  });
  const [saveStockChange] = useState(() => createStockSaver(() => latest.current));
  return saveStockChange;
}
