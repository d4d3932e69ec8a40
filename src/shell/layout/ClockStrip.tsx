import { useEffect, useState } from "react";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { useBetweenPresses } from "../../ui/gestures/useBetweenPresses";
import { useAnsweredStore } from "../state/answeredStore";
import { useCanReachCloud } from "../state/cloudSession";
import { Strip } from "./Strip";

/**
 * A tablet whose battery was empty can start years ago, and what it sells then is missing from the month. Once the cloud has
 * answered, its time is known.
 */
export function ClockStrip({ storeId }: { storeId: string }) {
  const isBehind = useBetweenPresses(useIsClockBehind(storeId));
  return isBehind && <Strip tone="bad">Revisa la fecha de este dispositivo</Strip>;
}

/** A line that works has answered by then. */
const ANSWER_LIMIT_MS = 5_000;

function useIsClockBehind(storeId: string): boolean {
  const canAskCloud = useCanReachCloud();
  const hasAnswered = useAnsweredStore((answered) => answered === storeId);
  const [checked, setChecked] = useState({ storeId: "", isBehind: false });
  useEffect(() => {
    if (!storeId || hasAnswered) return;
    let isWanted = true;
    const check = async () => {
      const isBehind = await isReadInFuture(storeId);
      if (isWanted) setChecked({ storeId, isBehind });
    };
    const timer = setTimeout(check, canAskCloud ? ANSWER_LIMIT_MS : 0);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [storeId, canAskCloud, hasAnswered]);
  return !hasAnswered && checked.storeId === storeId && checked.isBehind;
}

const DAY_MS = 24 * 60 * 60_000;

/** Lists that the till reads whenever it opens with a network: one that is seldom read may have a time from a wrong clock. */
const TILL_LISTS = ["inventory", "sales"];

async function isReadInFuture(storeId: string): Promise<boolean> {
  const states = await Promise.all(TILL_LISTS.map((name) => readCollectionSyncState(storeId, name)));
  return states.some((state) => Date.parse(state?.savedAt ?? "") > Date.now() + DAY_MS);
}
