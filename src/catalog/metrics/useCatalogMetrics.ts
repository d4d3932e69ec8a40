import { useEffect, useReducer, useState } from "react";
import type { CatalogClient } from "../../core/backend/catalogClient";
import { isDeviceOnline, OFFLINE } from "../../core/native/deviceNetwork";
import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { type CatalogAnalyticsSummary, type CatalogMetricsPeriod, readCatalogAnalytics } from "./catalogMetrics";

export interface CatalogMetricsSource {
  client: Pick<CatalogClient, "getCatalogAnalyticsSummary">;
  ownerUid: string;
  storeId: string;
  /** Who asks. */
  profileId: string;
}

interface Metrics {
  isLoading: boolean;
  /** What was shown before stays until the next answer. */
  summary?: CatalogAnalyticsSummary;
  error?: string;
}

/** Asks when it is first drawn, for each other period, and whenever somebody wants newer figures. */
export function useCatalogMetrics(source: CatalogMetricsSource, periodDays: CatalogMetricsPeriod) {
  const { client, ownerUid, storeId, profileId } = source;
  const [metrics, setMetrics] = useState<Metrics>({ isLoading: false });
  const [refreshes, refresh] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a refresh is a reason to run
  useEffect(() => {
    if (!ownerUid || !storeId) return;
    // The answer for another period, which somebody chose before, may still be on its way.
    let isWanted = true;
    const show = (answer: Omit<Metrics, "isLoading">) => isWanted && setMetrics({ ...answer, isLoading: false });
    setMetrics(({ summary }) => ({ summary, isLoading: true }));
    client
      .getCatalogAnalyticsSummary({ ownerUid, storeId, profileId, periodDays })
      .then((answer) => show({ summary: readCatalogAnalytics(answer) }))
      .catch((error) => show({ error: describeFailure(error) }));
    return () => {
      isWanted = false;
    };
  }, [client, ownerUid, storeId, profileId, periodDays, refreshes]);
  return { ...metrics, refresh };
}

/** For what can't be reached the client has words about payments alone. */
function describeFailure(error: unknown): string {
  if (!isDeviceOnline()) return OFFLINE;
  const { code, message } = toFields(error);
  return firstText(code !== "functions/unavailable" && message, "No se pudieron consultar las métricas del catálogo.");
}
