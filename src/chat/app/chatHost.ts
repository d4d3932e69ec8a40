import type { ReactNode } from "react";
import type { ChatUser } from "../chatParticipant";
import type { ChatMessage } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";

/** The features that a chat can have. */
export interface ChatFeatures {
  /** Allows photos that each person can open only once. It needs `enableImages` too. */
  enableViewOnce: boolean;
  /** Shows who is online and when others were last seen. */
  enableProfileStatus: boolean;
  enableVoiceNotes: boolean;
  enableReactions: boolean;
  enableMessageEditing: boolean;
  enablePinning: boolean;
  enableSaving: boolean;
  /** Records who has read which message. Without it nothing counts as unread. */
  enableReadReceipts: boolean;
  enableFiles: boolean;
  enableImages: boolean;
  enablePhoneEditing: boolean;
}

export const defaultChatFeatures: ChatFeatures = {
  enableViewOnce: true,
  enableProfileStatus: true,
  enableVoiceNotes: true,
  enableReactions: true,
  enableMessageEditing: true,
  enablePinning: true,
  enableSaving: true,
  enableReadReceipts: true,
  enableFiles: true,
  enableImages: true,
  enablePhoneEditing: true,
};

/** A request to open a conversation. Each has a higher `nonce` than the last one and is answered once. */
export interface OpenThreadRequest {
  nonce: number;
  threadId: string;
}

export interface ThreadLoadState {
  loading: boolean;
  error: string;
}

/** The details that people can change about themselves. */
export type OwnDetails = Pick<ChatUser, "phone" | "bio">;

/**
 * The props of the chat. It never accesses the cloud: its parent provides the people and conversations, and receives
 * all conversations after each change.
 */
export interface QuorviChatAppProps {
  title?: string;
  subtitle?: string;
  /** The person who uses the chat. Without one, the chat only tells that it isn't available. */
  currentUser?: ChatUser | null;
  users?: readonly ChatUser[];
  threads?: readonly ChatThread[];
  /** Saves the conversations. Rejects when that failed. */
  onPersistThreads?(threads: ChatThread[]): Promise<unknown>;
  onUpdateCurrentUser?(details: OwnDetails): Promise<unknown>;
  /** Called after each sent message. The chat ignores the result and any failure. */
  onMessageCommitted?(sent: { chatId: string; chat: ChatThread; message: ChatMessage }): unknown;
  onBack?(): void;
  onConversationStateChange?(isOpen: boolean): void;
  openThreadRequest?: OpenThreadRequest | null;
  onActiveChatChange?(active: { threadId: string; chat: ChatThread }): void;
  /** The colour of the person's own bubbles and of the send button. */
  themeColor?: string;
  themeContrast?: string;
  enableNewChats?: boolean;
  /** True for conversations with support. Everybody here sees all of them, and nobody's reading is recorded. */
  supportMode?: boolean;
  autoOpenFirstSupportThread?: boolean;
  retentionDays?: number;
  permanentHistory?: boolean;
  features?: Partial<ChatFeatures>;
  emptyTitle?: string;
  emptyDescription?: string;
  emptyThreadsTitle?: string;
  /** The key under which the device remembers that the introduction was read. */
  introStorageKey?: string;
  introMessage?: string;
  /** The loading state of messages that the parent loads, by the conversation's id. */
  threadLoadStates?: Record<string, ThreadLoadState>;
  onRetryActiveThreadMessages?(active: { threadId: string; chat: ChatThread }): void;
  /** Renders a button in front of the text field. */
  renderComposerAction?(context: { activeChat: ChatThread; currentUser: ChatUser }): ReactNode;
  /** Renders entries that replace those of the conversation's menu. */
  renderActiveChatMenuActions?(context: { activeChat: ChatThread; closeMenu(): void }): ReactNode;
  /** Replaces the information about the conversation, which opens when its header is pressed. */
  onConversationHeaderClick?(context: { chat: ChatThread; participant?: ChatUser }): void;
}

export const defaultChatHost = {
  title: "Chats",
  subtitle: "Conversaciones privadas y grupos.",
  currentUser: null,
  users: [] as readonly ChatUser[],
  threads: [] as readonly ChatThread[],
  openThreadRequest: null,
  themeColor: "#000000",
  themeContrast: "#ffffff",
  enableNewChats: true,
  supportMode: false,
  autoOpenFirstSupportThread: true,
  retentionDays: 15,
  permanentHistory: false,
  features: {},
  emptyTitle: "Selecciona un chat",
  emptyDescription: "Tus conversaciones aparecerán aquí.",
  emptyThreadsTitle: "No hay chats disponibles.",
  introStorageKey: "",
  introMessage: "",
  threadLoadStates: {},
} satisfies QuorviChatAppProps;

export type ChatHost = QuorviChatAppProps & Required<Pick<QuorviChatAppProps, keyof typeof defaultChatHost>>;
