import { areChatNoticesOn, readInternalChatFeatures } from "../../../chat/hosts/chatFeatures";
import { TeamChat } from "../../../chat/hosts/TeamChat";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { TeamProfile } from "../../../core/rules/profiles";
import { isOnItsWay } from "../../../ui/EmptyList";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import { useShownList } from "../../loading/wholeLists";
import { useCollections } from "../../state/collections";
import { useInvite } from "../../state/invite";
import { useOpenStore } from "../../state/openStore";
import { getStoreRecords } from "../../state/storeRecords";
import { useChatShell } from "./useChatShell";

export default function InternalChatTab() {
  const { store, profile } = useOpenStore();
  // The next person doesn't see what the last one had open.
  return store && <StoreChat key={`${store.id}:${profile?.id}`} store={store} profile={profile} />;
}

function StoreChat({ store, profile }: { store: StoreRecord; profile: TeamProfile | null }) {
  const shell = useChatShell(store, profile);
  const profiles = useCollections((collections) => getStoreRecords(collections.profiles, store.id));
  const rows = useCollections((collections) => getStoreRecords(collections.internal_chats, store.id));
  const visited = useInvite(({ session }) => session?.visitedTeam);
  const hasChat = rows.some(({ id }) => id === store.id);
  const isAwaited = isOnItsWay(useShownList("internal_chats", store.id));
  if (!hasChat && isAwaited) return <ScreenLoading label="Cargando chats..." />;
  return (
    <TeamChat
      {...shell}
      profiles={profiles}
      visitedTeam={visited?.storeId === store.id ? visited.people : undefined}
      rows={rows}
      features={readInternalChatFeatures(store)}
      notificationsEnabled={areChatNoticesOn(store)}
    />
  );
}
