import { useEffect, useState } from "react";
import type { SyncedCollection } from "../../core/backend/collectionSettings";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { canReachCloud, useCanReachCloud } from "../state/cloudSession";
import { type Collections, useCollections } from "../state/collections";
import { useFullReadings } from "../state/fullReadings";
import { getStoreRecords } from "../state/storeRecords";
import { showDeviceList } from "./deviceLists";
import { readInTurn } from "./refreshCollections";

/**
 * Makes sure that the device has a whole list, for work that concerns every record. A new device gets lists page by
 * page, and an incomplete one looks like a whole one. Returns false if the rest can't be read now.
 */
export async function readWholeList(name: SyncedCollection, storeId: string): Promise<boolean> {
  await showDeviceList(name, storeId);
  const state = await readCollectionSyncState(storeId, name);
  return state?.baselineComplete || (canReachCloud() && (await readInTurn(name, storeId)));
}

/** Rejects when not all of them can be had now. */
export async function readAllRecords<Name extends "customers" | "inventory">(
  name: Name,
  storeId: string,
): Promise<readonly Collections[Name][number][]> {
  if (!(await readWholeList(name, storeId))) throw new Error(`${name}-incomplete`);
  return getStoreRecords<Collections[Name][number]>(useCollections.getState()[name], storeId);
}

/**
 * "arriving" on a device that is new to the store, and reads the list for the first time; "partial" while the rest can't be
 * had: without a network, or on a line that broke.
 */
type ListCompleteness = "reading" | "arriving" | "whole" | "partial";

export function useWholeList(name: SyncedCollection, storeId: string): ListCompleteness {
  const canRead = useCanReachCloud();
  // If it failed here, the open page tries again by itself.
  const fullReadings = useFullReadings();
  const [completeness, setCompleteness] = useState<ListCompleteness>("reading");
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them can have brought the rest
  useEffect(() => {
    let isWaiting = true;
    void readCollectionSyncState(storeId, name).then((state) => {
      if (isWaiting && !state?.baselineComplete) setCompleteness((now) => (now === "reading" ? "arriving" : now));
    });
    void readWholeList(name, storeId).then((isWhole) => {
      if (isWaiting) setCompleteness(isWhole ? "whole" : "partial");
    });
    return () => {
      isWaiting = false;
    };
  }, [name, storeId, canRead, fullReadings]);
  return completeness;
}
