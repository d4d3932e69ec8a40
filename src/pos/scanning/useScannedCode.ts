/*
 * Binds the lookup of a code to the stores and cart actions of the current sale, and tells it
 * whether the code was typed.
 */
import { lookupScannedCode } from "../cart/scannedCodes";
import { useCartActions } from "../cart/useCartActions";
import { usePosStores } from "../state/PosSaleProvider";

/** Handles a code, whoever read or typed it. */
export function useScannedCode({ isTyped = false } = {}): (code: string) => void {
  const stores = usePosStores();
  const cartActions = useCartActions();
  return (code) => lookupScannedCode(stores, cartActions, code, isTyped);
}
