import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { matchesMedia } from "../../ui/gestures/longPressInput";
import { useChat } from "../app/chatState";
import type { ChatMessage } from "../records/chatMessage";
import { countSince, isAtEnd, showAround, showEnd, showNewer, showOlder, takeMessages } from "./messageRun";
import { createReadingPlace, isScrolledToEnd } from "./readingPlace";

/** The distance beyond the visible area for which messages are rendered in advance. */
const AHEAD_PX = 1_500;
/** Distances of more screens than this are jumped, because nobody can read what scrolls by. */
const SMOOTH_SCREENS = 3;

/**
 * Decides which messages are rendered, and controls scrolling. The box is laid out from its lower edge upwards: it opens at
 * its end and stays there when messages, photos or the keyboard appear. Its `scrollTop` is 0 at the end and negative above.
 *
 * While somebody reads more than a screen above the end, new messages don't scroll the box, but are counted.
 */
export function useMessageScroll(messages: readonly ChatMessage[]) {
  const box = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLOListElement>(null);
  const [reading] = useState(createReadingPlace);
  const highlighted = useChat((state) => state.highlighted);
  const [sought, setSought] = useState({ highlighted, isFar: false });
  const [run, setRun] = useState(() => showEnd(messages));
  const [isFarUp, setIsFarUp] = useState(false);
  const isAway = isFarUp || !isAtEnd(run);
  const ownId = useChat(({ currentUser }) => currentUser?.id);
  const last = messages.at(-1);
  /** The id of the last message that was scrolled into view. */
  const [seenId, setSeenId] = useState(last?.id);
  const endCalls = useChat((state) => state.endCalls);
  const [answeredCalls, setAnsweredCalls] = useState(endCalls);
  if (run.messages !== messages) {
    const isNew = last?.id !== run.messages.at(-1)?.id;
    const goesToEnd = isNew && (!isAway || last?.senderId === ownId);
    if (goesToEnd) setSeenId(last?.id);
    setRun(takeMessages(run, messages, goesToEnd));
  } else if (answeredCalls !== endCalls) {
    setAnsweredCalls(endCalls);
    setSeenId(last?.id);
    if (!isAtEnd(run)) setRun(showEnd(messages));
  } else if (sought.highlighted !== highlighted) {
    const around = highlighted ? showAround(run, highlighted.id) : run;
    setSought({ highlighted, isFar: around !== run });
    setRun(around);
  }

  const noteDistance = useEffectEvent((element: HTMLElement) => {
    setIsFarUp(-element.scrollTop > element.clientHeight);
    if (isAtEnd(run) && isScrolledToEnd(element)) setSeenId(last?.id);
  });
  const follow = useEffectEvent(() => {
    if (!box.current || !list.current) return;
    noteDistance(box.current);
    if (reading.isLeft()) return;
    reading.note(box.current, list.current);
    const { scrollTop, scrollHeight, clientHeight } = box.current;
    if (scrollHeight - clientHeight + scrollTop < AHEAD_PX && run.from > 0) setRun(showOlder);
    else if (-scrollTop < AHEAD_PX && !isAtEnd(run)) setRun(showNewer);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: other messages are drawn
  useLayoutEffect(() => {
    if (box.current) reading.keep(box.current);
  }, [reading, run]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is drawn may still not reach far enough
  useEffect(() => {
    // Waits until after the next frame, so that what a press opens appears first.
    const frame = requestAnimationFrame(() => setTimeout(follow));
    return () => cancelAnimationFrame(frame);
  }, [run]);
  useEffect(() => {
    const [element, content] = [box.current, list.current];
    if (!element || !content) return;
    const observer = new ResizeObserver((changes) => {
      if (changes.some(({ target }) => target === content)) reading.keep(element);
      reading.note(element, content);
      noteDistance(element);
    });
    for (const observed of [element, content]) observer.observe(observed);
    element.addEventListener("scroll", () => follow(), { passive: true });
    return () => observer.disconnect();
  }, [reading]);

  const scroll = (wayPx: number, go: (behavior: ScrollBehavior) => void) => {
    if (!box.current || !list.current) return;
    const isShort = Math.abs(wayPx) < SMOOTH_SCREENS * box.current.clientHeight;
    const isSmooth = isShort && !matchesMedia("(prefers-reduced-motion: reduce)");
    if (isSmooth) reading.leave(follow);
    go(isSmooth ? "smooth" : "instant");
    // Otherwise the position that was just left would be restored.
    if (!isSmooth) reading.note(box.current, list.current);
  };
  const showLast = useEffectEvent(() => {
    const { scrollTop = 0 } = box.current ?? {};
    if (scrollTop) scroll(scrollTop, (behavior) => box.current?.scrollTo({ top: 0, behavior }));
  });
  const showSought = useEffectEvent(({ highlighted, isFar }: typeof sought) => {
    const row = highlighted && list.current?.querySelector(`[data-message-id="${CSS.escape(highlighted.id)}"]`);
    if (!row || !box.current) return;
    const way = row.getBoundingClientRect().top - box.current.getBoundingClientRect().top;
    scroll(isFar ? Number.POSITIVE_INFINITY : way, (behavior) => row.scrollIntoView({ behavior, block: "center" }));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new last message comes into sight
  useLayoutEffect(() => showLast(), [seenId, answeredCalls]);
  useLayoutEffect(() => showSought(sought), [sought]);
  return { box, list, run, isAway, newCount: countSince(messages, seenId) };
}
