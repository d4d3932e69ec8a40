/*
 * Renders the information panel of the open conversation as a modal with a head and tabs. Both the
 * conversation and the selected tab come from the chat store: without an open conversation or a
 * `chatInfo` overlay nothing is shown, and choosing a tab writes it back into that overlay, which
 * renders the panel again. The tabs for photos, documents and saved messages all work on the
 * conversation's own messages, while the member list is for groups only. The head can turn into a
 * form for those who look after the group.
 */
import { useState } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTabs } from "../../ui/controls/QuorviSegmentedControl";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { type ChatOverlays, closeOverlays, getOpenThread, openOverlay, useChat, useChatStore } from "../app/chatState";
import type { ChatThread } from "../records/chatThread";
import { ThreadAvatar } from "../threads/ChatAvatar";
import { describeMembers, getOtherPerson, getThreadName, looksAfterGroup } from "../threads/threadRules";
import { GroupForm } from "./GroupForm";
import { GroupMembers } from "./GroupMembers";
import { SavedMessages } from "./SavedMessages";
import { SharedFiles, SharedPhotos } from "./SharedFiles";

type InfoTab = ChatOverlays["chatInfo"]["tab"];

/** Shows who takes part in the open conversation, and what was shared and saved in it. */
export function ChatInfoPanel() {
  const thread = useChat(getOpenThread);
  const shown = useChat(({ overlays }) => overlays.chatInfo);
  // The modal is mounted only while both values exist, so `OpenPanel` can rely on them and closing
  // is no more than removing the overlay.
  return thread && shown && <OpenPanel thread={thread} tab={shown.tab} />;
}

/**
 * The tab isn't kept in local state, so whoever opens the overlay decides which tab comes first.
 */
function OpenPanel({ thread, tab }: { thread: ChatThread; tab: InfoTab }) {
  const store = useChatStore();
  const isGroup = thread.type === "group";
  return (
    <QuorviModal
      isOpen
      onClose={() => closeOverlays(store, "chatInfo")}
      title="Info. del chat"
      disableBackLayer
      mobileFull
      allowTouchScroll
      overlayClassName="sm:justify-end sm:p-0"
      maxWidth="sm:h-full sm:max-h-none sm:max-w-100 sm:rounded-none"
      bodyClassName="flex flex-col gap-4 *:shrink-0"
    >
      {/* The key discards what is being typed when the group gets another name meanwhile. */}
      <ThreadHead key={`${thread.id} ${thread.type} ${thread.name}`} thread={thread} />
      <QuorviTabs
        aria-label="Contenido del chat"
        value={tab}
        onChange={(chosen) => openOverlay(store, "chatInfo", { tab: chosen })}
        options={isGroup ? [{ value: "members", label: "Miembros" }, ...sharedTabs] : sharedTabs}
        className="flex-wrap max-sm:-mx-2"
      />
      {tab === "members" && isGroup && <GroupMembers thread={thread} />}
      {tab === "media" && <SharedPhotos messages={thread.messages} />}
      {tab === "files" && <SharedFiles messages={thread.messages} />}
      {tab === "saved" && <SavedMessages messages={thread.messages} />}
    </QuorviModal>
  );
}

/**
 * The order here is the order on screen; groups get "Miembros" in front of these three. The list
 * stands below its user because it is read only when the panel renders, after the whole module has
 * run.
 */
const sharedTabs: { value: InfoTab; label: string }[] = [
  { value: "media", label: "Media" },
  { value: "files", label: "Docs" },
  { value: "saved", label: "Guardados" },
];

/**
 * Whether the head is being edited is local state, so the key that `OpenPanel` gives it also ends
 * the editing: a new name makes a new key, and React then mounts a fresh head with `isEditing`
 * false.
 */
function ThreadHead({ thread }: { thread: ChatThread }) {
  const users = useChat((state) => state.users);
  const currentUser = useChat((state) => state.currentUser);
  const [isEditing, setIsEditing] = useState(false);
  // This return has to stay below all the hooks, as React needs the same hooks in both modes.
  if (isEditing) return <GroupForm thread={thread} onClose={() => setIsEditing(false)} />;
  const viewer = { users, currentUser };
  const isGroup = thread.type === "group";
  return (
    <div className="flex flex-col items-center text-center">
      <ThreadAvatar thread={thread} className="size-24 text-amount" />
      <h3 className="mt-3 max-w-full font-semibold text-title wrap-anywhere">{getThreadName(thread, viewer)}</h3>
      <p className="text-muted">
        {isGroup ? describeMembers(thread, users) : getOtherPerson(thread, viewer)?.phone || "Sin numero"}
      </p>
      {looksAfterGroup(thread, viewer) && (
        <QuorviSecondaryButton onClick={() => setIsEditing(true)} className="mt-3">
          Editar grupo
        </QuorviSecondaryButton>
      )}
    </div>
  );
}
