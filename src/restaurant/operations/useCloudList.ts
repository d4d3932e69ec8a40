import { useEffect, useEffectEvent, useRef, useState } from "react";
import { describeFailure } from "../../core/backend/refusals";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { ShowNotification } from "../../ui/feedback/notification";
import { awaitAnswer } from "./shellServices";

interface CloudListOptions {
  ask: () => Promise<unknown>;
  show: (answer: Fields) => void;
  /** Read by whoever has asked for it again, and by everybody where it can't be read. */
  texts: { read: string; unread: string };
  /** Another number once somebody else has changed the list. */
  changesElsewhere?: number;
  showNotification: ShowNotification;
}

/** What another device has changed meanwhile is read again before anybody is told of it. */
const isOutdated = (error: unknown) => /aborted|not-found/.test(toText(toFields(error).code));

/** A list that the cloud alone keeps, for as long as somebody looks at it, and what is done with it: one thing after the other. */
export function useCloudList({ ask, show, texts, changesElsewhere, showNotification }: CloudListOptions) {
  const [status, setStatus] = useState<"loading" | "ready" | "error">("loading");
  const [isBusy, setBusy] = useState(false);
  /** Known at once, where the state comes with the next drawing. */
  const isChanging = useRef(false);
  const changeCount = useRef(0);
  const reading = useRef<Promise<void>>(undefined);

  const read = async (): Promise<void> => {
    const countBefore = changeCount.current;
    const answer = toFields(await awaitAnswer(ask()));
    // What changed meanwhile may be missing in it.
    if (countBefore !== changeCount.current) return read();
    show(answer);
    setStatus("ready");
  };

  const load = ({ isQuiet = false } = {}): Promise<void> => {
    reading.current ??= (async () => {
      setStatus("loading");
      try {
        await read();
        if (!isQuiet) showNotification(texts.read);
      } catch (error) {
        setStatus("error");
        showNotification(describeFailure(error, texts.unread), "error");
      } finally {
        reading.current = undefined;
      }
    })();
    return reading.current;
  };
  const loadQuietly = useEffectEvent(() => {
    changeCount.current++;
    void load({ isQuiet: true });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is another one since
  useEffect(() => loadQuietly(), [changesElsewhere]);

  /** `act` answers with what there is to tell. False where it failed, and whoever asked for it has read why. */
  const change = async (act: () => Promise<string>, fault: string): Promise<boolean> => {
    if (isChanging.current) return false;
    isChanging.current = true;
    setBusy(true);
    try {
      const notice = await act();
      changeCount.current++;
      showNotification(notice);
      return true;
    } catch (error) {
      // Only the answer may have been lost.
      changeCount.current++;
      if (isOutdated(error)) await load({ isQuiet: true });
      showNotification(describeFailure(error, fault), "error");
      return false;
    } finally {
      isChanging.current = false;
      setBusy(false);
    }
  };

  return { status, isBusy, load, change };
}
