import { useEffect, useRef } from "react";
import { useStore } from "zustand";
import { getScannerStage } from "./scannerState";
import { applyRestaurantWording } from "./scannerTexts";
import type { ScannerPartProps } from "./useInvoiceScanner";

/**
 * Shows why the last step failed, and scrolls to that message, since the button that was pressed may be a hundred lines
 * below it.
 */
export function ScannerError({ scanner, shell, texts }: ScannerPartProps) {
  const failure = useStore(scanner.store, ({ error }) => error);
  const isReviewing = useStore(scanner.store, (state) => getScannerStage(state) === "review");
  const offlineNote = isReviewing && !shell.isOnline ? "Puedes revisar sin conexion." : "";
  const text = failure || (shell.activeStoreId ? offlineNote : texts.invalidStore);
  const isNote = text === offlineNote;
  const line = useRef<HTMLParagraphElement>(null);
  useEffect(() => {
    if (text) line.current?.scrollIntoView({ block: "nearest" });
  }, [text]);
  if (!text) return null;
  return (
    <p
      ref={line}
      role={isNote ? "status" : "alert"}
      className={`scroll-my-4 rounded-control px-3 py-2 ${isNote ? "bg-surface-2" : "bg-bad-ground text-bad"}`}
    >
      {applyRestaurantWording(text, shell.restaurantMode)}
    </p>
  );
}
