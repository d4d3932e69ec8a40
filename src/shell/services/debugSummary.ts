import { useEffect } from "react";
import { getFirestoreDebugSummary } from "../../core/diagnostics/firestoreDebug/summary";

/** Lets support read what the application asked of the cloud, by hand in the browser's console or in a copied report. */
export function useDebugSummary(): void {
  useEffect(() => {
    window.quorviFirestoreDebugSummary = getFirestoreDebugSummary;
    return () => {
      if (window.quorviFirestoreDebugSummary === getFirestoreDebugSummary) delete window.quorviFirestoreDebugSummary;
    };
  }, []);
}
