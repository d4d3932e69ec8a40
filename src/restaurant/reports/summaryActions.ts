/*
 * Fetches the two summaries on request and puts them into the figures store. Both actions share
 * one sequence, and a Reading supplies what differs: the flag, the call, the reader and the
 * messages. The promise resolves to true only if the figures were stored, and to false if the
 * request was refused, failed or outlived its visit.
 */
import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { withTimeout } from "../../core/runtime/timeLimits";
import { beginVisit, type OperationsServices } from "../operations/shellServices";
import type { FiguresStore, RestaurantFigures } from "./restaurantFigures";
import { readAnalyticsSummary, readMultiSiteSummary } from "./restaurantSummaries";

/** Three months of a large restaurant take a while. */
const ANSWER_LIMIT_MS = 60_000;

interface Reading {
  flag: "isSummingUp" | "isComparing";
  ask(request: object): Promise<unknown>;
  read(summary: unknown): Partial<RestaurantFigures>;
  done: string;
  failed: string;
  offline: string;
}

/** Sums up the restaurant's orders when somebody wants to know. An answer for another store than the open one is dropped. */
export function createSummaryActions(figures: FiguresStore, services: OperationsServices) {
  async function refresh(periodDays: number, { flag, ask, read, done, failed, offline }: Reading): Promise<boolean> {
    // One request of a kind runs at a time. The flags are separate, so the analytics and the
    // comparison may load together.
    if (figures.getState()[flag]) return false;
    const { request, isCurrent, tell } = beginVisit(services);
    if (!services.isOnline()) {
      tell(offline, "error");
      return false;
    }
    // The flag goes up only after the offline check, so that early return can't leave it raised.
    // Nothing is awaited since the flag was tested, so two quick clicks can't both get here.
    figures.setState({ [flag]: true });
    try {
      const { summary } = toFields(await withTimeout(ask({ ...request, periodDays }), ANSWER_LIMIT_MS));
      // The open store may have changed during the wait, so this must come before anything is
      // stored.
      if (!isCurrent()) return false;
      figures.setState(read(summary));
      tell(done);
      return true;
    } catch (error) {
      tell(describeFailure(error, failed), "error");
      return false;
    } finally {
      // If the visit is over, the flag is left alone, because by now it may belong to a request of
      // the next one.
      if (isCurrent()) figures.setState({ [flag]: false });
    }
  }

  return {
    refreshAnalytics: (periodDays: number) =>
      refresh(periodDays, {
        flag: "isSummingUp",
        ask: (request) => restaurantClient.restaurantAnalyticsSummary(request),
        read: (summary) => ({ analytics: readAnalyticsSummary(summary) }),
        done: "Analítica del restaurante actualizada.",
        failed: "No fue posible calcular la analítica.",
        offline: "Conéctate para calcular la analítica del restaurante.",
      }),
    refreshSites: (periodDays: number) =>
      refresh(periodDays, {
        flag: "isComparing",
        ask: (request) => restaurantClient.restaurantMultiSiteSummary(request),
        read: (summary) => ({ sites: readMultiSiteSummary(summary) }),
        done: "Resumen multi-sede actualizado.",
        failed: "No fue posible comparar las sedes.",
        offline: "Conéctate para comparar las sedes.",
      }),
  };
}
