import { useEffect, useEffectEvent, useState } from "react";
import type { StockAuditEntry, StockHistoryPage } from "../../../goods/stock/stockAudit";

/** Loads a page of the history; an empty cursor gives the first one. Rejects with a message for the person. */
export type LoadStockHistory = (cursor: string) => Promise<StockHistoryPage>;

interface PageRequest {
  cursor: string;
}

interface LoadedHistory {
  entries: StockAuditEntry[];
  next: string;
  fault: string;
  /** The request that was answered last. */
  answered?: PageRequest;
}

/**
 * Provides the pages of a history that are loaded so far. An answer that arrives after the history was closed is
 * dropped.
 */
export function useStockHistory(load: LoadStockHistory) {
  const [request, setRequest] = useState<PageRequest>({ cursor: "" });
  const [{ entries, next, fault, answered }, setLoaded] = useState<LoadedHistory>({ entries: [], next: "", fault: "" });
  const loadPage = useEffectEvent(load);
  useEffect(() => {
    let isDropped = false;
    const show = (answer: (known: LoadedHistory) => Omit<LoadedHistory, "answered">) => {
      if (!isDropped) setLoaded((known) => ({ ...answer(known), answered: request }));
    };
    loadPage(request.cursor).then(
      (page) => show((known) => ({ entries: [...known.entries, ...page.entries], next: page.cursor, fault: "" })),
      (error: unknown) => {
        const reason = error instanceof Error && error.message;
        show((known) => ({ ...known, fault: reason || "No se pudo cargar el historial. Intenta nuevamente." }));
      },
    );
    return () => {
      isDropped = true;
    };
  }, [request]);
  const isLoading = answered !== request;
  return {
    entries,
    isLoading,
    fault: isLoading ? "" : fault,
    hasMore: next !== "",
    loadMore: () => setRequest({ cursor: next }),
  };
}
