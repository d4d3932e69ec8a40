import { SupportConversation } from "../../../chat/hosts/SupportConversation";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import { useIsListKnown } from "../../loading/useIsListKnown";
import { useCollections } from "../../state/collections";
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
  if (!useIsListKnown("support_chats", store.id, chat !== undefined))
    return <ScreenLoading label="Cargando soporte..." />;
  return <SupportConversation {...shell} user={user} chat={chat} />;
}
