import { useEffect, useState } from "react";
import type { SyncedCollection } from "../../core/backend/collectionSettings";
import { shareRunning } from "../../core/runtime/shareRunning";
import type { ListCompleteness } from "../../ui/EmptyList";
import { canReachCloud, useCanReachCloud } from "../state/cloudSession";
import { type Collections, useCollections } from "../state/collections";
import { useFullReadings } from "../state/fullReadings";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getStoreRecords } from "../state/storeRecords";
import { countHeldRows, readCopyAge } from "./deviceCopies";
import { showDeviceList } from "./deviceLists";
import { awaitReading, readInTurn } from "./refreshCollections";

interface WantedList {
  name: SyncedCollection;
  storeId: string;
  /**
   * The list was empty when this device last asked, and another one may have filled it since: only the cloud can say that
   * there is still nothing.
   */
  doubtsEmpty?: boolean;
}

/**
 * Makes sure that the device has a whole list, for work that concerns every record. A new device gets lists page by
 * page, and an incomplete one looks like a whole one. Returns false if the rest can't be read now.
 */
export const readWholeList = (name: SyncedCollection, storeId: string): Promise<boolean> =>
  bringList({ name, storeId });

async function bringList(list: WantedList): Promise<boolean> {
  const { name, storeId, doubtsEmpty } = list;
  if ((await isOnDevice(list)) || (await readRest([getAccountEpoch(), storeId, name, doubtsEmpty].join(), list))) {
    return true;
  }
  return (await readCopyAge(name, storeId)).isWhole;
}

async function isOnDevice({ name, storeId, doubtsEmpty }: WantedList): Promise<boolean> {
  await showDeviceList(name, storeId);
  const { isWhole, isFresh } = await readCopyAge(name, storeId);
  return isWhole && (!doubtsEmpty || isFresh || countHeldRows({ name, storeId }) > 0);
}

/** What the open page is reading already isn't read twice. */
const readRest = shareRunning(async (_key: string, list: WantedList) => {
  await awaitReading(list.name);
  return (await isOnDevice(list)) || (canReachCloud() && (await readInTurn(list.name, list.storeId)));
});

/** Rejects when not all of them can be had now. */
export async function readAllRecords<Name extends "customers" | "inventory">(
  name: Name,
  storeId: string,
): Promise<readonly Collections[Name][number][]> {
  if (!(await readWholeList(name, storeId))) throw new Error(`${name}-incomplete`);
  return getStoreRecords<Collections[Name][number]>(useCollections.getState()[name], storeId);
}

/** For figures that add up every record. */
export const useWholeList = (name: SyncedCollection, storeId: string): ListCompleteness =>
  useCompleteness(name, storeId, false);

/** For a page that lists the records, and says so when there are none. Without a store's id nothing is read. */
export const useShownList = (name: SyncedCollection, storeId: string): ListCompleteness =>
  useCompleteness(name, storeId, true);

const SIGN_IN_LIMIT_MS = 30_000;

function useCompleteness(name: SyncedCollection, storeId: string, doubtsEmpty: boolean): ListCompleteness {
  const isOnline = useSession((session) => session.isOnline);
  const canRead = useCanReachCloud();
  // If it failed here, the open page tries again by itself.
  const fullReadings = useFullReadings();
  const [known, setKnown] = useState<{ storeId: string; completeness: ListCompleteness }>();
  const completeness = known?.storeId === storeId ? known.completeness : "reading";
  // Whoever has read that a list is empty, and begins to fill it, isn't sent back to wait.
  const isWhole = completeness === "whole";
  // biome-ignore lint/correctness/useExhaustiveDependencies: each full reading can have brought the rest
  useEffect(() => {
    if (!storeId || isWhole) return;
    let isWaiting = true;
    const tell = (learned: ListCompleteness) =>
      isWaiting &&
      setKnown((before) =>
        before?.storeId === storeId && before.completeness === learned ? before : { storeId, completeness: learned },
      );
    const learn = async () => {
      const list = { name, storeId, doubtsEmpty };
      if (await isOnDevice(list)) return tell("whole");
      if (isOnline) tell("arriving");
      // With a network, somebody is being signed in. Where the line answers nothing, that has no end.
      if (isOnline && !canRead) await new Promise((resolve) => setTimeout(resolve, SIGN_IN_LIMIT_MS));
      if (isWaiting) tell((await bringList(list)) ? "whole" : "partial");
    };
    void learn();
    return () => {
      isWaiting = false;
    };
  }, [name, storeId, doubtsEmpty, isWhole, isOnline, canRead, fullReadings]);
  return completeness;
}
