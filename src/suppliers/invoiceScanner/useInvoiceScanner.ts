/*
 * Gives the panel one scanner that lives as long as the component does, although the shell's props
 * may change with each render. The scanner gets two functions instead of values, so each call
 * reads the refs as they are at that moment.
 */
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import type { InvoiceScannerPanelProps } from "./scannerPanel";
import type { ScannerRights } from "./scannerRights";
import { createInvoiceScanner, type InvoiceScanner } from "./scannerState";
import type { InvoiceScannerPanelTexts } from "./scannerTexts";

/** The props of every part of the panel. */
export interface ScannerPartProps {
  scanner: InvoiceScanner;
  shell: InvoiceScannerPanelProps;
  rights: ScannerRights;
  texts: InvoiceScannerPanelTexts;
}

export function useInvoiceScanner(shell: InvoiceScannerPanelProps): InvoiceScanner {
  const newest = useRef(shell);
  const isOpen = useRef(true);
  const [scanner] = useState(() =>
    createInvoiceScanner({ getShell: () => newest.current, isOpen: () => isOpen.current }),
  );
  useLayoutEffect(() => {
    newest.current = shell;
  });
  useEffect(() => {
    // React may run the cleanup and then this effect again on the same component, as Strict Mode
    // does, so the flag has to be raised here too.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const { backendClient, isOnline } = shell;
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked again through another client, and once there is a network
  useEffect(() => {
    scanner.learned.load();
  }, [scanner, backendClient, isOnline]);
  return scanner;
}
