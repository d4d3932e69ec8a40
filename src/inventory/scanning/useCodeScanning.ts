import { useEffect, useRef, useState } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findProductByCode } from "../../goods/stock/findProduct";
import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";

interface CodeScanningInput {
  inventory: readonly InventoryProduct[];
  /** The id of the product whose codes are read. Undefined for a new one. */
  productId: string | undefined;
  /** True if the form begins with reading one code after the other, where each counts as one unit. */
  beginsContinuous: boolean;
  /** True while another dialog needs an answer. */
  isPaused: boolean;
  /** Called with a code that no other product has. */
  onCode: (code: string, isContinuous: boolean) => void;
  onCodeOfOther: (codeOwner: InventoryProduct) => void;
}

/**
 * While codes are read one after the other, the same code within this time is the same article, still in front of the
 * reader.
 */
const REPEAT_MS = 1_200;

/** Reads codes for a form while it is open, from a connected reader at any time, and from the camera. */
export function useCodeScanning(input: CodeScanningInput) {
  const { inventory, productId, isPaused, onCode, onCodeOfOther } = input;
  const [isContinuous, setIsContinuous] = useState(input.beginsContinuous);
  const [isCameraOpen, setIsCameraOpen] = useState(false);
  const lastRead = useRef({ code: "", at: Number.NEGATIVE_INFINITY });

  // After the question how many units there are, the article usually still lies in front of the camera.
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
