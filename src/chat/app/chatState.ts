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

/** What can be open over the chat, with its content. `chatLayers` defines the order in which these close. */
export interface ChatOverlays {
  mainMenu: true;
  /** The menu of the open conversation. */
  activeChatMenu: true;
  attachMenu: true;
  messageDateSearch: { date: string };
  messageSearch: { query: string; position: number };
  messageContextMenu: { message: ChatMessage; x: number; y: number };
  /** The message whose text can be selected. */
  selectableMessage: ChatMessage;
  /** The address of the photo that fills the screen. */
  viewOnceImage: string;
  /** The message whose reactions are listed. */
  reactions: ChatMessage;
  forwardedMessage: ChatMessage;
  chatInfo: { tab: "members" | "media" | "files" | "saved" };
  profile: { user: ChatUser; isEditing: boolean };
  newChatModal: "direct" | "group";
  /** The message that the next one replies to. */
  reply: ChatMessage;
  editMessage: ChatMessage;
}

/** The people in the chat, derived from the host's props and from what the person has changed about themselves here. */
interface People {
  host: ChatHost;
  ownDetails: OwnDetails | null;
  currentUser: ChatUser | null;
  /** All people by their ids, including the current one. */
  users: ReadonlyMap<string, ChatUser>;
  features: ChatFeatures;
}

export interface ChatState extends People {
  /** The conversations as this screen shows them, including changes that the host doesn't have yet. */
  threads: readonly ChatThread[];
  /** The id of the open conversation. Empty when none is open. */
  openThreadId: string;
  /** True after the person has closed a conversation. Then none opens automatically until they open another. */
  isClosedByUser: boolean;
  overlays: Partial<ChatOverlays>;
  composerText: string;
  /** The text and the reply that somebody has begun, by the conversation's id. */
  drafts: Readonly<Record<string, { composerText: string; reply: ChatMessage | undefined }>>;
  /** Rises each time that the open conversation should scroll to its end. */
  endCalls: number;
  /** The message that is highlighted for a moment. A new object scrolls it into view again. */
  highlighted: { id: string } | null;
  /** The id of the current search result, which stays highlighted. */
  searchHitId: string;
  /** The position of the next pinned message to show, by the conversation's id. */
  pinTurns: Readonly<Record<string, number>>;
  toast: string;
}

export type ChatStore = StoreApi<ChatState>;

/** Creates the state of one chat. */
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

/** Returns the store, for event handlers that need the state at that moment. */
export function useChatStore(): ChatStore {
  const store = useContext(ChatContext);
  if (!store) throw new Error("chat-state-missing");
  return store;
}

/** Selects a value for rendering. The component renders again only when that value changes. */
export const useChat = <Selected>(select: (state: ChatState) => Selected): Selected => useStore(useChatStore(), select);

/** Returns the open conversation, unless the person doesn't take part in it, or no longer does. */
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

/**
 * Returns true for conversations that the person may see. Support sees all of them, other people only those in which
 * they take part.
 */
export const isOwnThread = (
  { participants }: ChatThread,
  { host, currentUser }: Pick<People, "host" | "currentUser">,
) => host.supportMode || (currentUser !== null && participants.includes(currentUser.id));

/** Returns a new array each time, so callers should memoise it. */
export const listOwnThreads = ({ threads, ...people }: Pick<ChatState, "threads" | "host" | "currentUser">) =>
  threads.filter((thread) => isOwnThread(thread, people));

/**
 * Opens a conversation and scrolls to its end. This also happens when it is already open, because whoever asks for it
 * wants to see what is new there.
 */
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

/**
 * Stores the text and the reply that were begun in a conversation, and restores those of the next one. Otherwise they
 * could be sent to the wrong people.
 */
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
 * Shows the changed conversations at once and asks the host to save them. Resolves to false when that failed, but the
 * change remains on the screen. `failure` is the message for the person. Leave it empty for changes that they didn't
 * make themselves.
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
    // Without a network nothing has failed, because the change is queued on the device.
    if (failure) showChatToast(store, isDeviceOnline() ? failure : NOT_SENT);
    return false;
  }
}

/** Used for changes that the application makes by itself, such as who is typing or has read a message. */
export const SILENTLY = "";

/** Changes the current version of one conversation and saves it. */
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
