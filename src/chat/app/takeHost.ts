import type { ChatHost } from "./chatHost";
import { type ChatState, type ChatStore, meetPeople } from "./chatState";
import { findLastingId, receiveThreads } from "./receiveThreads";

/** Takes over the host's props. The host calls this on each of its renders, mostly without any change. */
export function takeHost(store: ChatStore, host: ChatHost): void {
  const before = store.getState();
  const hasChanged = (names: (keyof ChatHost)[]) => names.some((name) => host[name] !== before.host[name]);
  if (!hasChanged(Object.keys({ ...host, ...before.host }) as (keyof ChatHost)[])) return;
  const news: Partial<ChatState> = meetPeople(host, before.ownDetails, before);
  if (hasChanged(["threads", "retentionDays", "permanentHistory"])) {
    news.threads = receiveThreads(host, before.threads);
    const open = before.threads.find(({ id }) => id === before.openThreadId);
    if (open) news.openThreadId = findLastingId(news.threads, open);
  }
  store.setState(news);
}
