import { useEffect, useReducer, useState } from "react";
import type { CatalogClient } from "../../core/backend/catalogClient";
import { describeFailure } from "../../core/backend/refusals";
import { type CatalogAnalyticsSummary, type CatalogMetricsPeriod, readCatalogAnalytics } from "./catalogMetrics";

export interface CatalogMetricsSource {
  client: Pick<CatalogClient, "getCatalogAnalyticsSummary">;
  ownerUid: string;
  storeId: string;
  /** The id of the profile that asks. */
  profileId: string;
}

interface Metrics {
  isLoading: boolean;
  /** The statistics. The previous ones stay until the next answer. */
  summary?: CatalogAnalyticsSummary;
  error?: string;
}

/** Loads the statistics when the window opens, for each new period, and on request. */
export function useCatalogMetrics(source: CatalogMetricsSource, periodDays: CatalogMetricsPeriod) {
  const { client, ownerUid, storeId, profileId } = source;
  const [metrics, setMetrics] = useState<Metrics>({ isLoading: false });
  const [refreshes, refresh] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a refresh is a reason to run
  useEffect(() => {
    if (!ownerUid || !storeId) return;
    // An answer for an earlier period may still arrive, and must be ignored.
    let isWanted = true;
    const show = (answer: Omit<Metrics, "isLoading">) => isWanted && setMetrics({ ...answer, isLoading: false });
    setMetrics(({ summary }) => ({ summary, isLoading: true }));
    client
      .getCatalogAnalyticsSummary({ ownerUid, storeId, profileId, periodDays })
      .then((answer) => show({ summary: readCatalogAnalytics(answer) }))
      .catch((error) => show({ error: describeFailure(error, "No se pudieron consultar las métricas del catálogo.") }));
    return () => {
      isWanted = false;
    };
  }, [client, ownerUid, storeId, profileId, periodDays, refreshes]);
  return { ...metrics, refresh };
}
