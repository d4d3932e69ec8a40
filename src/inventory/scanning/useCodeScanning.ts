import { useEffect, useRef, useState } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findProductByCode } from "../../goods/stock/findProduct";
import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";

interface CodeScanningInput {
  inventory: readonly InventoryProduct[];
  /** Whose codes are read; undefined for a new product. */
  productId: string | undefined;
  /** One code after the other, of which each counts a unit. */
  beginsContinuous: boolean;
  /** Another dialog has the word. */
  isPaused: boolean;
  /** Gets what no other product has. */
  onCode: (code: string, isContinuous: boolean) => void;
  onCodeOfOther: (codeOwner: InventoryProduct) => void;
}

/** In continuous reading an article that stays before the reader is one. */
const REPEAT_MS = 1_200;

/** For a form that takes codes, as long as it is open: from a connected reader at any time, and from the camera. */
export function useCodeScanning(input: CodeScanningInput) {
  const { inventory, productId, isPaused, onCode, onCodeOfOther } = input;
  const [isContinuous, setIsContinuous] = useState(input.beginsContinuous);
  const [isCameraOpen, setIsCameraOpen] = useState(false);
  const lastRead = useRef({ code: "", at: Number.NEGATIVE_INFINITY });

  // The article of which somebody was asked how many there are mostly still lies before the camera.
  useEffect(() => {
    if (!isPaused) lastRead.current.at = performance.now();
  }, [isPaused]);
  const isRepeated = (code: string) => {
    const { code: lastCode, at } = lastRead.current;
    const now = performance.now();
    if (code === lastCode && now - at < REPEAT_MS) return true;
    lastRead.current = { code, at: now };
    return false;
  };
  const handleInventoryScan = (scanned: string) => {
    const code = scanned.trim();
    if (!code || (isContinuous && isRepeated(code))) return;
    const codeOwner = findProductByCode(inventory, code, productId);
    if (codeOwner || !isContinuous) setIsCameraOpen(false);
    if (codeOwner) onCodeOfOther(codeOwner);
    else onCode(code, isContinuous);
  };
  useKeyboardWedgeScanner(handleInventoryScan, !isCameraOpen && !isPaused);

  return {
    isCameraOpen,
    isContinuous,
    setIsContinuous,
    openInventoryScanner(type: "single" | "multi") {
      setIsContinuous(type === "multi");
      setIsCameraOpen(true);
    },
    closeScanner: () => setIsCameraOpen(false),
    handleInventoryScan,
  };
}

export type CodeScanning = ReturnType<typeof useCodeScanning>;
