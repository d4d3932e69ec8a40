import type { ReactNode } from "react";
import type { ChatUser } from "../chatParticipant";
import type { ChatMessage } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";

/** What a chat lets people do. */
export interface ChatFeatures {
  /** Photos that each person opens once; needs `enableImages` too. */
  enableViewOnce: boolean;
  /** Who is there, and since when not. */
  enableProfileStatus: boolean;
  enableVoiceNotes: boolean;
  enableReactions: boolean;
  enableMessageEditing: boolean;
  enablePinning: boolean;
  enableSaving: boolean;
  /** Notes who has read what; without it nothing counts as unread. */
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

/** Asks for a conversation. Each request has a higher number than the one before, and is answered once. */
export interface OpenThreadRequest {
  nonce: number;
  threadId: string;
}

export interface ThreadLoadState {
  loading: boolean;
  error: string;
}

/** What a person can change of themselves here. */
export type OwnDetails = Pick<ChatUser, "phone" | "bio">;

/**
 * The chat never reaches the cloud. Whoever shows it gives it people and conversations, and gets back all conversations
 * after each change.
 */
export interface QuorviChatAppProps {
  title?: string;
  subtitle?: string;
  /** Who uses the chat. Without anybody it only says that it isn't available. */
  currentUser?: ChatUser | null;
  users?: readonly ChatUser[];
  threads?: readonly ChatThread[];
  /** Rejects when the change wasn't stored. */
  onPersistThreads?(threads: ChatThread[]): Promise<unknown>;
  onUpdateCurrentUser?(details: OwnDetails): Promise<unknown>;
  /** Told of each sent message. What becomes of it concerns nobody here. */
  onMessageCommitted?(sent: { chatId: string; chat: ChatThread; message: ChatMessage }): unknown;
  onBack?(): void;
  onConversationStateChange?(isOpen: boolean): void;
  openThreadRequest?: OpenThreadRequest | null;
  onActiveChatChange?(active: { threadId: string; chat: ChatThread }): void;
  /** Of the person's own bubbles and the send button. */
  themeColor?: string;
  themeContrast?: string;
  enableNewChats?: boolean;
  /** Conversations with support: everybody here answers all of them, and nobody's reading is noted. */
  supportMode?: boolean;
  autoOpenFirstSupportThread?: boolean;
  retentionDays?: number;
  permanentHistory?: boolean;
  features?: Partial<ChatFeatures>;
  emptyTitle?: string;
  emptyDescription?: string;
  emptyThreadsTitle?: string;
  /** Where the device remembers that the intro was read. */
  introStorageKey?: string;
  introMessage?: string;
  /** By thread id, while the host loads messages. */
  threadLoadStates?: Record<string, ThreadLoadState>;
  onRetryActiveThreadMessages?(active: { threadId: string; chat: ChatThread }): void;
  /** Stands in the composer, before the text. */
  renderComposerAction?(context: { activeChat: ChatThread; currentUser: ChatUser }): ReactNode;
  /** In place of the conversation menu's own entries. */
  renderActiveChatMenuActions?(context: { activeChat: ChatThread; closeMenu(): void }): ReactNode;
  /** In place of the chat information. */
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
