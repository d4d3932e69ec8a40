import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import type { TeamProfile } from "../../core/rules/profiles";
import type { RestaurantStore } from "../../core/rules/restaurantMode";
import { toText } from "../../core/rules/text";
import { playNotificationChime } from "../../core/runtime/sounds";
import type { ChatFeatures, OpenThreadRequest, OwnDetails, QuorviChatAppProps } from "../app/chatHost";
import QuorviChatApp from "../app/QuorviChatApp";
import { buildChatParticipant } from "../chatParticipant";
import { INTERNAL_CHAT_DAYS } from "../keptDays";
import type { ChatThread } from "../records/chatThread";
import { type ChatMember, readInternalThreads, readTeam } from "./internalChat";
import { isReadMark, layReadMarks, listReaders } from "./readMarks";
import { findOwnTyping, showTyping, useOthersTyping, useOwnTyping } from "./typingMarks";
import { useHostedThreads } from "./useHostedThreads";

/** What the shell provides to a chat. */
export interface ChatShell {
  store: RestaurantStore & { id: string; name?: string };
  /** The uid of the user who is signed in on this device. */
  actorUserId: string;
  /** The profile that uses the chat. */
  profile: TeamProfile | null;
  themeColor: string;
  themeContrast: string;
  openConversationRequest: OpenThreadRequest | null;
  /** Leaves the chat. Missing when there is no page to return to. */
  onBack?(): void;
  onConversationStateChange(isOpen: boolean): void;
  /** Saves the person's own details. Rejects when the cloud didn't accept them. */
  saveOwnDetails(details: OwnDetails): Promise<void>;
  /** Sends the queued changes of the chats. */
  sendNow(): void;
}

export type StoredRow = { id: string; [field: string]: unknown };

interface TeamChatProps extends ChatShell {
  profiles: readonly TeamProfile[];
  /** The store's people, for somebody from another store: their device has no profiles of this one. */
  visitedTeam?: readonly ChatMember[];
  /** The store's records about its chats: the chat itself, who is typing, and who has read what. */
  rows: readonly StoredRow[];
  features: Partial<ChatFeatures>;
  notificationsEnabled: boolean;
}

const INTRO =
  "Aquí podrá mantener conversaciones con su grupo de trabajo, tanto individual como grupalmente. Los mensajes tienen una duración predeterminada de 15 días, a excepción de los mensajes anclados o guardados.";

/** Shows the conversations between the staff of a store. */
export function TeamChat({ profiles, visitedTeam, rows, features, notificationsEnabled, ...shell }: TeamChatProps) {
  const { store, profile, actorUserId } = shell;
  const storeId = store.id;
  const personId = profile?.id ?? "";
  const chat = rows.find(({ id }) => id === storeId);
  const isGuest = Boolean(profile?.homeStoreId) && profile?.homeStoreId !== storeId;
  const currentUser = useMemo(
    () => profile && { ...buildChatParticipant(profile, {}, store), ...(isGuest && { isGuest }) },
    [profile, store, isGuest],
  );
  const users = useMemo(() => {
    // Without a network, the chat itself knows best.
    const known = visitedTeam ?? readTeam(chat);
    const team = isGuest ? known.filter(({ id }) => id !== currentUser?.id) : profiles;
    const people = team.map((person) => buildChatParticipant(person, {}, store));
    // A guest has no profile in the store, and an owner who works alone may have none either.
    const isListed = !currentUser || people.some(({ id }) => id === currentUser.id);
    return isListed ? people : [...people, currentUser];
  }, [profiles, visitedTeam, currentUser, store, isGuest, chat]);
  const members = useMemo(() => users.map(({ id, name }) => ({ id, name })), [users]);
  const conversations = useMemo(() => readInternalThreads(chat, members), [chat, members]);
  // This list stays the same while somebody is typing.
  const readMarks = useShallow((all: typeof rows) => all.filter(isReadMark))(rows);
  const stored = useMemo(() => layReadMarks(conversations, listReaders(readMarks)), [conversations, readMarks]);
  const { threads, save } = useHostedThreads(stored, toText(chat?.updatedAt), {
    kind: "internal_chat",
    storeId,
    personId,
    members,
    isSilent: !notificationsEnabled,
    author: { profileId: personId, userId: actorUserId },
    sendNow: shell.sendNow,
  });
  const others = useOthersTyping(rows, personId);
  const [typingIn, setTypingIn] = useOwnTyping({ storeId, personId });
  const shown = useMemo(
    () => showTyping(threads, typingIn ? [...others, { threadId: typingIn, personId }] : others),
    [threads, others, typingIn, personId],
  );

  const onPersistThreads = async (changed: readonly ChatThread[]) => {
    setTypingIn(findOwnTyping(changed, personId));
    if (await save(changed)) playNotificationChime();
  };
  return (
    <QuorviChatApp
      {...describeHost(shell)}
      title="Chats internos"
      subtitle="Conversaciones privadas y grupos entre perfiles de esta tienda."
      currentUser={currentUser}
      users={users}
      threads={shown}
      onPersistThreads={onPersistThreads}
      features={features}
      retentionDays={INTERNAL_CHAT_DAYS}
      emptyTitle="Chat interno de Quorvi"
      emptyDescription="Crea chats directos o grupos para comunicarte con el equipo."
      introStorageKey={`quorvi-internal-chat-intro-${storeId}-${personId || "profile"}`}
      introMessage={INTRO}
    />
  );
}

/** Returns the props that both chats take from the shell. */
export const describeHost = (shell: ChatShell): QuorviChatAppProps => ({
  onUpdateCurrentUser: async ({ phone, bio }) => {
    if (shell.profile) await shell.saveOwnDetails({ phone: phone.trim(), bio: bio.trim() });
  },
  openThreadRequest: shell.openConversationRequest,
  onBack: shell.onBack,
  onConversationStateChange: shell.onConversationStateChange,
  themeColor: shell.themeColor,
  themeContrast: shell.themeContrast,
});
