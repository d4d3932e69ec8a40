import { createContext, useContext } from "react";
import { useStore } from "zustand";
import { createStore, type StoreApi } from "zustand/vanilla";
import { isDeviceOnline } from "../../core/native/deviceNetwork";
import { hasSameContent } from "../../core/rules/fingerprint";
import type { ChatUser } from "../chatParticipant";
import type { ChatMessage } from "../records/chatMessage";
import { type ChatThread, sortThreads } from "../records/chatThread";
import { type ChatFeatures, type ChatHost, defaultChatFeatures, defaultChatHost, type OwnDetails } from "./chatHost";
import { keepUnchanged } from "./keepUnchanged";
import { receiveThreads } from "./receiveThreads";
import { applyChatRetention } from "./retention";

/** What can lie open over the chat, each with what it shows. `chatLayers` tells in which order they close. */
export interface ChatOverlays {
  mainMenu: true;
  /** The conversation's own menu. */
  activeChatMenu: true;
  attachMenu: true;
  messageDateSearch: { date: string };
  messageSearch: { query: string; position: number };
  messageContextMenu: { message: ChatMessage; x: number; y: number };
  /** The message whose text is to be selected. */
  selectableMessage: ChatMessage;
  /** A photo over the whole screen, as its address. */
  viewOnceImage: string;
  /** The message whose reactions are listed. */
  reactions: ChatMessage;
  forwardedMessage: ChatMessage;
  chatInfo: { tab: "members" | "media" | "files" | "saved" };
  profile: { user: ChatUser; isEditing: boolean };
  newChatModal: "direct" | "group";
  /** The message that the next one answers. */
  reply: ChatMessage;
  editMessage: ChatMessage;
}

/** What follows from the host's words, and from what the person changed of themselves on this screen. */
interface People {
  host: ChatHost;
  ownDetails: OwnDetails | null;
  currentUser: ChatUser | null;
  /** By their ids, the current one included. */
  users: ReadonlyMap<string, ChatUser>;
  features: ChatFeatures;
}

export interface ChatState extends People {
  /** As this screen shows them, with what the host doesn't know yet. */
  threads: readonly ChatThread[];
  /** Empty while no conversation is open. */
  openThreadId: string;
  /** The person closed the last one: none opens by itself until they open another. */
  isClosedByUser: boolean;
  overlays: Partial<ChatOverlays>;
  composerText: string;
  /** What somebody has begun to write in the conversations that they left, and which message it answers. */
  drafts: Readonly<Record<string, { composerText: string; reply: ChatMessage | undefined }>>;
  /** Counts how often the open conversation was to show its end. */
  endCalls: number;
  /** The message that is tinted for a moment; another object each time that it is to come into sight. */
  highlighted: { id: string } | null;
  /** The message at which the search stands. It is tinted as long as it does. */
  searchHitId: string;
  /** Which of the pinned messages comes next, by conversation. */
  pinTurns: Readonly<Record<string, number>>;
  toast: string;
}

export type ChatStore = StoreApi<ChatState>;

/** One for each chat on the screen. */
export const createChatStore = (host: ChatHost = defaultChatHost): ChatStore =>
  createStore<ChatState>(() => ({
    ...meetPeople(host, null),
    threads: receiveThreads(host, []),
    openThreadId: "",
    isClosedByUser: false,
    overlays: {},
    composerText: "",
    drafts: {},
    endCalls: 0,
    highlighted: null,
    searchHitId: "",
    pinTurns: {},
    toast: "",
  }));

export const ChatContext = createContext<ChatStore | null>(null);

/** For what a press does: it reads the state of that moment. */
export function useChatStore(): ChatStore {
  const store = useContext(ChatContext);
  if (!store) throw new Error("chat-state-missing");
  return store;
}

/** For what is shown: a component is drawn again only when what it selects is another value. */
export const useChat = <Selected>(select: (state: ChatState) => Selected): Selected => useStore(useChatStore(), select);

/** None that isn't theirs, or is theirs no longer. */
export function getOpenThread(state: ChatState): ChatThread | undefined {
  const thread = state.openThreadId && state.threads.find(({ id }) => id === state.openThreadId);
  return thread && isOwnThread(thread, state) ? thread : undefined;
}

export function meetPeople(host: ChatHost, ownDetails: OwnDetails | null, before?: People): People {
  const { supportMode, features } = host;
  const currentUser = host.currentUser && { ...host.currentUser, ...ownDetails };
  const others = host.users.filter(({ id }) => id !== currentUser?.id);
  const known = before ? [...before.users.values()] : [];
  const people = keepUnchanged(currentUser ? [currentUser, ...others] : others, known);
  const users = before && people === known ? before.users : new Map(people.map((user) => [user.id, user]));
  const enableReadReceipts = !supportMode && (features.enableReadReceipts ?? true);
  const effectiveFeatures = { ...defaultChatFeatures, ...features, enableReadReceipts };
  return {
    host,
    ownDetails,
    currentUser: users.get(currentUser?.id ?? "") ?? null,
    users,
    features: hasSameContent(effectiveFeatures, before?.features) && before ? before.features : effectiveFeatures,
  };
}

export const changeOwnDetails = (store: ChatStore, ownDetails: OwnDetails): void =>
  store.setState((before) => meetPeople(before.host, ownDetails, before));

/** Support sees all conversations; other people those they take part in. */
export const isOwnThread = (
  { participants }: ChatThread,
  { host, currentUser }: Pick<People, "host" | "currentUser">,
) => host.supportMode || (currentUser !== null && participants.includes(currentUser.id));

/** A new list each time: remember it. */
export const listOwnThreads = ({ threads, ...people }: Pick<ChatState, "threads" | "host" | "currentUser">) =>
  threads.filter((thread) => isOwnThread(thread, people));

/** Also one that is open already: whoever asks for it wants to see what is new there. */
export const openThread = (store: ChatStore, openThreadId: string): void =>
  store.setState((before) => {
    const { overlays, ...opened } = changeThreads(before, openThreadId);
    const { messageSearch } = overlays;
    return {
      ...opened,
      endCalls: before.endCalls + 1,
      isClosedByUser: false,
      overlays: messageSearch ? { ...overlays, messageSearch: { ...messageSearch, position: 0 } } : overlays,
    };
  });

export const showEndOfThread = (store: ChatStore): void =>
  store.setState(({ endCalls }) => ({ endCalls: endCalls + 1 }));

export const closeThread = (store: ChatStore): void =>
  store.setState((before) => ({ ...changeThreads(before, ""), isClosedByUser: true }));

/** What was begun in a conversation waits there: in another one it would be sent to people whom it doesn't concern. */
function changeThreads(before: ChatState, openThreadId: string) {
  const { composerText, overlays: open } = before;
  const { mainMenu: _closed, editMessage: _ended, reply, ...overlays } = open;
  const drafts = { ...before.drafts, [before.openThreadId]: { composerText, reply } };
  const draft = drafts[openThreadId];
  return {
    openThreadId,
    drafts,
    composerText: draft?.composerText ?? "",
    overlays: draft?.reply ? { ...overlays, reply: draft.reply } : overlays,
  };
}

export const openOverlay = <Name extends keyof ChatOverlays>(
  store: ChatStore,
  name: Name,
  content: ChatOverlays[Name],
): void => store.setState(({ overlays }) => ({ overlays: { ...overlays, [name]: content } }));

export const closeOverlays = (store: ChatStore, ...names: (keyof ChatOverlays)[]): void =>
  store.setState(({ overlays }) => ({
    overlays: Object.fromEntries(Object.entries(overlays).filter(([name]) => !names.includes(name as never))),
  }));

const TOAST_MS = 3_000;
const toastTimers = new WeakMap<ChatStore, ReturnType<typeof setTimeout>>();

export function showChatToast(store: ChatStore, toast: string): void {
  clearTimeout(toastTimers.get(store));
  store.setState({ toast });
  toastTimers.set(
    store,
    setTimeout(() => store.setState({ toast: "" }), TOAST_MS),
  );
}

const NOT_SENT = "No se pudo sincronizar el chat";

/**
 * Shows the conversations at once, and asks the host to store them. False when it didn't: the change stays on the screen.
 * `failure` is what the person reads then; without words it is nothing that they did.
 */
export async function commitThreads(
  store: ChatStore,
  changed: readonly ChatThread[],
  failure = NOT_SENT,
): Promise<boolean> {
  const { host } = store.getState();
  const threads = sortThreads(applyChatRetention(changed, host));
  store.setState({ threads });
  try {
    await host.onPersistThreads?.(threads);
    return true;
  } catch (error) {
    console.error("Chat persistence failed", error);
    // Without a network nothing has failed yet: the change waits on the device.
    if (failure) showChatToast(store, isDeviceOnline() ? failure : NOT_SENT);
    return false;
  }
}

/** For marks that the application sets by itself: typing, read, seen. */
export const SILENTLY = "";

/** Changes one conversation, as it stands now, and stores it. */
export const changeThread = (
  store: ChatStore,
  threadId: string,
  change: (thread: ChatThread) => ChatThread,
  failure?: string,
): Promise<boolean> =>
  commitThreads(
    store,
    store.getState().threads.map((thread) => (thread.id === threadId ? change(thread) : thread)),
    failure,
  );

export const changeMessage = (
  store: ChatStore,
  { threadId, messageId }: { threadId: string; messageId: string },
  change: (message: ChatMessage) => ChatMessage,
  failure?: string,
): Promise<boolean> =>
  changeThread(
    store,
    threadId,
    (thread) => ({
      ...thread,
      messages: thread.messages.map((message) => (message.id === messageId ? change(message) : message)),
    }),
    failure,
  );
