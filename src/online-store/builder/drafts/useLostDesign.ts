import { useEffect, useState } from "react";
import type { StoreApi } from "zustand/vanilla";
import { finishInSlices } from "../../../core/runtime/slices";
import type { EditingSession } from "../editingSession";
import {
  getPremiumBuilderHistoryKey,
  type PremiumHistoryScope,
  readKeptDesigns,
  readRefusedTime,
  refuseLostDesign,
} from "./keptDesigns";
import type { PremiumRestorePoint } from "./restorePoints";
import { addKeptPoints, findLostDesign, keepWhileDesigned, readKeptPoints } from "./unsavedDesign";

interface LostDesign {
  /** The last design on this device that was never saved. Undefined once the owner has decided about it. */
  lost?: PremiumRestorePoint;
  onRefuse: () => void;
  onDecided: () => void;
}

/** Saves the work on this device for as long as the designer is open, and finds unsaved work of an earlier visit. */
export function useLostDesign(session: StoreApi<EditingSession>, scope: PremiumHistoryScope): LostDesign {
  const historyKey = getPremiumBuilderHistoryKey(scope);
  const [lost, setLost] = useState<PremiumRestorePoint>();
  useEffect(() => {
    let isOpen = true;
    const take = (kept: readonly PremiumRestorePoint[]) => {
      if (!isOpen) return;
      const { restorePoints, savedDraft, store } = session.getState();
      const points = addKeptPoints(restorePoints, kept, store);
      session.setState({ restorePoints: points });
      setLost(findLostDesign(points, savedDraft, readRefusedTime(historyKey)));
    };
    readKeptDesigns(historyKey)
      .then((kept) => finishInSlices(readKeptPoints(kept, session.getState().store)))
      .then(take, () => take([]));
    const stopKeeping = keepWhileDesigned(session, historyKey);
    return () => {
      isOpen = false;
      stopKeeping();
    };
  }, [session, historyKey]);
  const onDecided = () => setLost(undefined);
  const onRefuse = () => {
    if (lost) refuseLostDesign(historyKey, lost.createdAt);
    onDecided();
  };
  return { lost, onRefuse, onDecided };
}
