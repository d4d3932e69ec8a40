import { useEffect } from "react";
import { SupportConversation } from "../../../chat/hosts/SupportConversation";
import { noteSupportRead } from "../../../chat/sync/chatOutboxHandlers";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { isOnItsWay } from "../../../ui/EmptyList";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import { useShownList } from "../../loading/wholeLists";
import { useCollections } from "../../state/collections";
import { useNavigation } from "../../state/navigation";
import { useOpenStore } from "../../state/openStore";
import { type AuthUser, useSession } from "../../state/session";
import { useChatShell } from "./useChatShell";

export default function SupportChatTab() {
  const { store } = useOpenStore();
  const user = useSession(({ authUser }) => authUser);
  return store && user && <StoreSupport key={store.id} store={store} user={user} />;
}

function StoreSupport({ store, user }: { store: StoreRecord; user: AuthUser }) {
  const profile = useSession(({ selectedProfile }) => selectedProfile);
  const shell = useChatShell(store, profile);
  const chat = useCollections(({ support_chats }) => support_chats.find(({ id }) => id === store.id));
  const isRead = useNavigation(({ isConversationOpen }) => isConversationOpen) && chat?.unreadStore === true;
  useEffect(() => {
    // Without a network, it is noted at the next look.
    if (isRead) noteSupportRead(getAccountDataOwner(), store.id).catch(() => {});
  }, [isRead, store.id]);
  const isAwaited = isOnItsWay(useShownList("support_chats", store.id));
  if (!chat && isAwaited) return <ScreenLoading label="Cargando soporte..." />;
  return <SupportConversation {...shell} user={user} chat={chat} />;
}
