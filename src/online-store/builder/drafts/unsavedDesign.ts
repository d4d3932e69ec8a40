import type { StoreApi } from "zustand/vanilla";
import { toTimestampMs } from "../../../core/rules/timestamps";
import { onPageHide } from "../../../core/runtime/pageHide";
import type { SlicedWork } from "../../../core/runtime/slices";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { type EditingSession, isDraftChanged } from "../editingSession";
import { forgetKeptDesign, keepDesign, keepDesignAtOnce } from "./keptDesigns";
import {
  BEFORE_RESTORING,
  createPremiumRestorePoint,
  MAX_RESTORE_POINTS,
  normalizePremiumRestorePoints,
  type PremiumRestorePoint,
} from "./restorePoints";
import { isSameDesign } from "./sameDesign";

/** A crash or an empty battery costs at most this much work. */
const PAUSE_MS = 1_000;
const LONGEST_WAIT_MS = 10_000;

/**
 * Saves the draft on the device while somebody designs. When they leave the designer, a restore point takes the place
 * of this copy, and the copy is deleted. Returns a function that stops the saving.
 */
export function keepWhileDesigned(session: StoreApi<EditingSession>, historyKey: string): () => void {
  const id = `sin-guardar-${Date.now()}`;
  let kept: PremiumStoreConfig | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let changedAt = 0;
  const keep = (isClosing = false) => {
    clearTimeout(timer);
    changedAt = 0;
    const state = session.getState();
    // When the page closes, the draft is stored again: what was just given to the database may not get there any more.
    if ((state.draft === kept && !isClosing) || !isDraftChanged(state)) return;
    kept = state.draft;
    const point = createPremiumRestorePoint(state.draft, state.store, { id, label: "Cambios sin guardar" });
    if (isClosing) keepDesignAtOnce(historyKey, point);
    keepDesign(historyKey, point).catch((error) => console.warn("The draft isn't kept on this device:", error));
  };
  const unsubscribe = session.subscribe(({ draft }, before) => {
    if (draft === before.draft) return;
    changedAt ||= Date.now();
    clearTimeout(timer);
    timer = setTimeout(keep, Math.min(PAUSE_MS, Math.max(0, changedAt + LONGEST_WAIT_MS - Date.now())));
  });
  const stopListening = onPageHide(() => keep(true));
  return () => {
    unsubscribe();
    stopListening();
    clearTimeout(timer);
    if (kept) forgetKeptDesign(historyKey, id).catch(() => {});
  };
}

/**
 * Reads stored designs one at a time: each may be large, and somebody who has just opened the designer already works in
 * it.
 */
export function* readKeptPoints(
  kept: readonly unknown[],
  store: EditingSession["store"],
): SlicedWork<PremiumRestorePoint[]> {
  const points: PremiumRestorePoint[] = [];
  for (const design of kept) {
    points.push(...normalizePremiumRestorePoints([design], store));
    yield;
  }
  return points;
}

/** Adds the points from the device's database, which are loaded a moment after the designer has opened. */
export function addKeptPoints(
  points: readonly PremiumRestorePoint[],
  kept: readonly PremiumRestorePoint[],
  store: EditingSession["store"],
): PremiumRestorePoint[] {
  const all = normalizePremiumRestorePoints([...points, ...kept], store, points.length + kept.length);
  return all.sort((one, other) => other.createdAt.localeCompare(one.createdAt)).slice(0, MAX_RESTORE_POINTS);
}

/**
 * Returns the last design that was made on this device, if it was never saved in the store's settings. One that the
 * owner has left for another or refused isn't lost.
 */
export function findLostDesign(
  points: readonly PremiumRestorePoint[],
  savedDraft: PremiumStoreConfig,
  refusedAt = "",
): PremiumRestorePoint | undefined {
  const last = points.find(({ source }) => source !== "inicial");
  if (!last || last.source === BEFORE_RESTORING || last.createdAt <= refusedAt) return undefined;
  if (isSameDesign(last.snapshot, savedDraft)) return undefined;
  const savedAt = toTimestampMs(savedDraft.builder?.publish.draftUpdatedAt) ?? 0;
  return Date.parse(last.createdAt) > savedAt ? last : undefined;
}
