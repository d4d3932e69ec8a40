import { useLayoutEffect, useRef, useState } from "react";
import { createStockSaver, type SaveStockChange, type StockKeeper } from "../stock/saveStockChange";

/** Returns one function for the whole screen, so that all its windows wait for each other. It always stays the same. */
export function useStockSaver(keeper: StockKeeper): SaveStockChange {
  const latest = useRef(keeper);
  useLayoutEffect(() => {
    latest.current = keeper;
  });
  const [saveStockChange] = useState(() => createStockSaver(() => latest.current));
  return saveStockChange;
}
