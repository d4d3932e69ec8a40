import type { ThreadLoadState } from "../../../chat/app/chatHost";
import type { ChatMessage } from "../../../chat/records/chatMessage";
import { getChatMessagePreview } from "../../../chat/records/chatMessage";
import type { ChatThread } from "../../../chat/records/chatThread";
import { supportChatClient } from "../../../core/backend/backendClients";
import {
  buildSupportThreadActionPatch,
  isRefusedForGood,
  type SupportThreadAction,
} from "../../../core/backend/supportClient";
import { shareRunning } from "../../../core/runtime/shareRunning";
import { forgetClientsOnceLeft, useBackOffice } from "../backOffice";
import {
  hasNewerMessages,
  listNewMessages,
  listUnsentMessages,
  readInboxMessages,
  type SupportInboxThread,
  takeInboxList,
} from "./inboxState";

const MOST_THREADS = 50;
/** The number of the latest request. Answers to earlier ones may arrive later and are ignored. */
let newestLoad = 0;

/** Reads the list of conversations. A quiet load only refreshes what is shown, without a loading state. */
export async function loadSupportInbox({ isQuiet = false } = {}): Promise<void> {
  const load = ++newestLoad;
  if (!isQuiet) useBackOffice.setState({ areThreadsLoading: true, inboxError: "" });
  try {
    const { threads = [] } = await supportChatClient.listThreads({ limit: MOST_THREADS, legacyFallback: true });
    if (load !== newestLoad) return;
    useBackOffice.setState((office) => ({ threads: takeInboxList(threads, office.threads), inboxError: "" }));
  } catch {
    const inboxError = "No se pudieron cargar las conversaciones de soporte. Intenta nuevamente.";
    if (load === newestLoad) useBackOffice.setState({ inboxError });
  }
  if (load !== newestLoad) return;
  const { threads } = useBackOffice.getState();
  useBackOffice.setState({ areThreadsLoading: false });
  for (const { key, messages } of threads) {
    // The list shows the last message of conversations whose messages were read before.
    if (messages) loadSupportThreadMessages(key);
    sendUnsentMessages(key).catch(() => {});
  }
}

/** Makes a running load have no effect, so that no clients' data remain after the back office was left. */
export function dropRunningLoad(): void {
  newestLoad++;
}

/** Refreshes the list, and the messages of the open conversation. */
export async function refreshSupportInbox(openKey: string): Promise<void> {
  await loadSupportInbox({ isQuiet: true });
  if (openKey) await lookAtThread(openKey);
}

export const findInboxThread = (key: string): SupportInboxThread | undefined =>
  useBackOffice.getState().threads.find((thread) => thread.key === key);

function changeThread(key: string, change: (thread: SupportInboxThread) => Partial<SupportInboxThread>): void {
  useBackOffice.setState(({ threads }) => ({
    threads: threads.map((thread) => (thread.key === key ? { ...thread, ...change(thread) } : thread)),
  }));
}

const describePlace = ({ clientUid, id, storeId }: SupportInboxThread) => ({
  ownerUid: clientUid,
  threadId: id,
  storeId,
});

/**
 * Reads the new messages of the open conversation and marks them as read. The cloud is also asked when there are none,
 * since the store can have changed the text of an earlier message, which the list doesn't tell. Functions of an earlier
 * version would answer that with the whole conversation each minute, so they aren't asked.
 */
export async function lookAtThread(key: string): Promise<void> {
  const isForced = Boolean(findInboxThread(key)?.messagesUpdatedAt);
  await Promise.all([markSupportThreadRead(key), loadSupportThreadMessages(key, { isForced })]);
}

/**
 * Reads the messages when there are newer ones. `isForced` asks for them in any case, such as for another attempt after
 * a failure.
 */
export async function loadSupportThreadMessages(key: string, { isForced = false } = {}): Promise<void> {
  const thread = findInboxThread(key);
  if (thread?.clientUid && (isForced || hasNewerMessages(thread))) await readMessages(key);
}

const readMessages = shareRunning(async (key) => {
  const thread = findInboxThread(key);
  if (!thread) return;
  const setLoad = (load: ThreadLoadState) =>
    useBackOffice.setState(({ messageLoads }) => ({ messageLoads: { ...messageLoads, [key]: load } }));
  // Messages that are already there stay visible while newer ones load.
  const isFirst = !thread.messages;
  if (isFirst) setLoad({ loading: true, error: "" });
  try {
    const knownUpdatedAt = isFirst ? "" : thread.messagesUpdatedAt;
    const wanted = { ...describePlace(thread), globalThreadId: thread.globalId, knownUpdatedAt };
    const { messages = isFirst ? [] : undefined, updatedAt = "" } = await supportChatClient.listMessages(wanted);
    changeThread(key, () => ({
      readUntil: thread.lastMessageAt,
      ...(messages && { messages: readInboxMessages(messages, thread), messagesUpdatedAt: updatedAt }),
    }));
    setLoad({ loading: false, error: "" });
  } catch {
    if (isFirst) setLoad({ loading: false, error: "No se pudieron cargar los mensajes de soporte." });
  }
});

async function markSupportThreadRead(key: string): Promise<void> {
  const thread = findInboxThread(key);
  if (!thread?.unreadDeveloper) return;
  changeThread(key, () => ({ unreadDeveloper: false }));
  try {
    await supportChatClient.updateThreadAction({ ...describePlace(thread), action: "read" });
  } catch {
    changeThread(key, () => ({ unreadDeveloper: true }));
  }
}

/**
 * Sends the messages that were written in the chat, and ignores all other changes. Rejects when one didn't reach the
 * store.
 */
export async function persistSupportThreads(chats: readonly ChatThread[]): Promise<void> {
  const changed = chats.filter((chat) => {
    const thread = findInboxThread(chat.id);
    const written = thread ? listNewMessages(thread, chat) : [];
    if (written.length) changeThread(chat.id, ({ ownMessages }) => addOwnMessages(ownMessages, written));
    return written.length > 0;
  });
  await Promise.all(changed.map(({ id }) => sendUnsentMessages(id)));
}

const addOwnMessages = (ownMessages: ChatMessage[], written: ChatMessage[]) => ({
  ownMessages: [...ownMessages, ...written.map((message): ChatMessage => ({ ...message, status: "sent" }))],
  lastMessage: getChatMessagePreview(written.at(-1)),
  unreadDeveloper: false,
});

/**
 * Sends the messages one after the other, so that they keep their order, including those that are written meanwhile.
 * One that fails is sent again with the next message or the next refresh, and the cloud saves each only once. A message
 * that the cloud refuses for good is dropped, so that it doesn't block the others.
 */
const sendUnsentMessages = shareRunning(async (key) => {
  let refusal: unknown;
  for (;;) {
    const thread = findInboxThread(key);
    const [message] = thread ? listUnsentMessages(thread) : [];
    if (!thread || !message) break;
    try {
      await supportChatClient.sendMessage({ ...describePlace(thread), message: { ...message, from: "developer" } });
      changeThread(key, (current) => noteDelivered(current, message.id));
    } catch (error) {
      if (!isRefusedForGood(error)) throw error;
      refusal = error;
      changeThread(key, (current) => dropRefused(current, message.id));
    }
  }
  forgetClientsOnceLeft();
  if (refusal) throw refusal;
});

const noteDelivered = ({ ownMessages }: SupportInboxThread, id: string): Partial<SupportInboxThread> => ({
  ownMessages: ownMessages.map((own) => (own.id === id ? { ...own, status: "delivered" } : own)),
});

const dropRefused = ({ ownMessages, refusedIds }: SupportInboxThread, id: string): Partial<SupportInboxThread> => ({
  ownMessages: ownMessages.filter((own) => own.id !== id),
  refusedIds: [...refusedIds, id],
});

/**
 * Applies an action to a conversation. Unsent messages are sent first, because they would open the conversation again.
 */
export async function applySupportThreadAction(
  thread: SupportInboxThread,
  action: SupportThreadAction,
  actor: string,
): Promise<void> {
  await sendUnsentMessages(thread.key);
  await supportChatClient.updateThreadAction({ ...describePlace(thread), action });
  const patch = buildSupportThreadActionPatch(action, actor);
  if (action !== "archive") {
    return changeThread(thread.key, (current) => {
      const { preserved, status, unreadDeveloper } = { ...current, ...patch };
      return { preserved, status, unreadDeveloper };
    });
  }
  useBackOffice.setState(({ threads }) => ({ threads: threads.filter(({ key }) => key !== thread.key) }));
}
