import { useEffect, useEffectEvent, useRef, useState } from "react";
import { describeFailure } from "../../core/backend/refusals";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { ShowNotification } from "../../ui/feedback/notification";
import { awaitAnswer } from "./shellServices";

interface CloudListOptions {
  ask: () => Promise<unknown>;
  show: (answer: Fields) => void;
  /** `read` is told to whoever asked for the list again, and `unread` to everybody when it can't be read. */
  texts: { read: string; unread: string };
  /** A number that changes when somebody else has changed the list. */
  changesElsewhere?: number;
  showNotification: ShowNotification;
}

/** Whether another device has changed the entry. The list is then read again before anybody is told. */
const isOutdated = (error: unknown) => /aborted|not-found/.test(toText(toFields(error).code));

/** A list that the cloud alone keeps, for as long as somebody looks at it, and what is done with it: one thing after the other. */
export function useCloudList({ ask, show, texts, changesElsewhere, showNotification }: CloudListOptions) {
  const [status, setStatus] = useState<"loading" | "ready" | "error">("loading");
  const [isBusy, setBusy] = useState(false);
  /** A ref is up to date at once, and a state only when the page is drawn again. */
  const isChanging = useRef(false);
  const changeCount = useRef(0);
  const reading = useRef<Promise<void>>(undefined);

  const read = async (): Promise<void> => {
    const countBefore = changeCount.current;
    const answer = toFields(await awaitAnswer(ask()));
    // Changes made meanwhile may be missing in the answer.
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
      // Perhaps only the answer was lost, and the list has changed.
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
