import { useMemo } from "react";
import type { TeamProfile } from "../../core/rules/profiles";
import type { RestaurantStore } from "../../core/rules/restaurantMode";
import { toText } from "../../core/rules/text";
import { playNotificationChime } from "../../core/runtime/sounds";
import type { ChatFeatures, OpenThreadRequest, OwnDetails, QuorviChatAppProps } from "../app/chatHost";
import QuorviChatApp from "../app/QuorviChatApp";
import { buildChatParticipant } from "../chatParticipant";
import { INTERNAL_CHAT_DAYS } from "../keptDays";
import type { ChatThread } from "../records/chatThread";
import { readInternalThreads } from "./internalChat";
import { findOwnTyping, showTyping, useOthersTyping, useOwnTyping } from "./typingMarks";
import { useHostedThreads } from "./useHostedThreads";

/** What the application around a chat brings to it. */
export interface ChatShell {
  store: RestaurantStore & { id: string; name?: string };
  /** Who is signed in on this device. */
  actorUserId: string;
  /** Who uses it. */
  profile: TeamProfile | null;
  themeColor: string;
  themeContrast: string;
  openConversationRequest: OpenThreadRequest | null;
  /** Missing where there is nothing behind the chat. */
  onBack?(): void;
  onConversationStateChange(isOpen: boolean): void;
  /** Rejects when the cloud didn't take them. */
  saveOwnDetails(details: OwnDetails): Promise<void>;
  /** Sends what waits in the chats. */
  sendNow(): void;
}

export type StoredRow = { id: string; [field: string]: unknown };

interface TeamChatProps extends ChatShell {
  profiles: readonly TeamProfile[];
  /** What the store has of them: the chat itself, and who is writing. */
  rows: readonly StoredRow[];
  features: Partial<ChatFeatures>;
  notificationsEnabled: boolean;
}

const INTRO =
  "Aquí podrá mantener conversaciones con su grupo de trabajo, tanto individual como grupalmente. Los mensajes tienen una duración predeterminada de 15 días, a excepción de los mensajes anclados o guardados.";

/** The conversations among a store's staff. */
export function TeamChat({ profiles, rows, features, notificationsEnabled, ...shell }: TeamChatProps) {
  const { store, profile, actorUserId } = shell;
  const storeId = store.id;
  const personId = profile?.id ?? "";
  const users = useMemo(() => {
    // An owner who works alone may have no profile in the store.
    const isListed = !profile || profiles.some(({ id }) => id === profile.id);
    const people = isListed ? profiles : [...profiles, profile];
    return people.map((person) => buildChatParticipant(person, {}, store));
  }, [profiles, profile, store]);
  const members = useMemo(() => users.map(({ id, name }) => ({ id, name })), [users]);
  const chat = rows.find(({ id }) => id === storeId);
  const stored = useMemo(() => readInternalThreads(chat, members), [chat, members]);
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
      currentUser={profile && buildChatParticipant(profile, {}, store)}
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

/** What both chats tell the screen of the application around them. */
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
