/*
 * Lets the current user pick a contact for a direct conversation, or several contacts and a name
 * for a group. The store's overlay entry decides whether the dialog exists and which of the two
 * forms it takes. The search text, group name and chosen ids live in the open dialog only, and
 * they reach the store when `openDirectChat` or `createGroupChat` is called. Both of these also
 * close the dialog.
 */
import { Check, UsersRound } from "lucide-react";
import { memo, useCallback, useDeferredValue, useMemo, useState } from "react";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { SearchInput } from "../../ui/controls/SearchInput";
import { EmptyPlace, showAll } from "../../ui/EmptyPlace";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { closeOverlays, openOverlay, useChat, useChatStore } from "../app/chatState";
import type { ChatUser } from "../chatParticipant";
import { foldChatSearchText } from "../records/chatMessage";
import { createGroupChat, openDirectChat } from "./newChats";
import { PERSON_ROW_STYLE, PersonRow } from "./PersonRow";

/** Chooses the people for a new conversation. Each time it opens, nobody is chosen. */
export function NewChatDialog() {
  // While the mode is empty, `OpenDialog` isn't mounted, and this is what clears its state. Going
  // from "direct" to "group" keeps the same component mounted, so a search that was already typed
  // stays.
  const mode = useChat(({ overlays }) => overlays.newChatModal);
  return mode && <OpenDialog isGroup={mode === "group"} />;
}

function OpenDialog({ isGroup }: { isGroup: boolean }) {
  const store = useChatStore();
  const [search, setSearch] = useState("");
  const [groupName, setGroupName] = useState("");
  // The ids stand in the order of choosing, which becomes the order of the group's participants.
  // The current user is never among them, because the contacts leave that person out and
  // `createGroupChat` adds them itself.
  const [memberIds, setMemberIds] = useState<readonly string[]>([]);
  // The typed letter appears in the field before the search runs.
  const contacts = useContacts(useDeferredValue(search));
  // The function must stay the same between renders, or the memo on `ContactRow` would have no
  // effect and each typed letter would render all rows again. This is why the choice is changed
  // through an updater: `memberIds` needn't be a dependency.
  const choose = useCallback(
    ({ id }: ChatUser) => {
      // In a group, a press adds the person or takes them out again: with "luis" chosen, pressing
      // "eva" gives "luis", "eva", and pressing "luis" again leaves "eva". In a direct chat, the
      // first press already opens the conversation.
      if (isGroup)
        setMemberIds((chosen) => (chosen.includes(id) ? chosen.filter((other) => other !== id) : [...chosen, id]));
      else void openDirectChat(store, { id });
    },
    [store, isGroup],
  );
  return (
    <QuorviModal
      isOpen
      onClose={() => closeOverlays(store, "newChatModal")}
      title={isGroup ? "Crear nuevo grupo" : "Nuevo chat"}
      maxWidth="sm:h-150 sm:max-w-md"
      mobileFull
      allowTouchScroll
      disableBackLayer
      bodyClassName="flex flex-col gap-3 *:shrink-0"
    >
      {isGroup && (
        <QuorviTextField
          label="Nombre del grupo"
          placeholder="Ej. Equipo de caja"
          value={groupName}
          onChange={({ target }) => setGroupName(target.value)}
        />
      )}
      <SearchInput label="Buscar contacto" placeholder="Buscar contacto..." value={search} onSearch={setSearch} />
      {!isGroup && (
        <button type="button" onClick={() => openOverlay(store, "newChatModal", "group")} className={PERSON_ROW_STYLE}>
          <span className="grid size-10 shrink-0 place-items-center rounded-full bg-chosen text-on-chosen">
            <UsersRound size={20} strokeWidth={1.8} aria-hidden />
          </span>
          <span className="font-semibold">Crear nuevo grupo</span>
        </button>
      )}
      {contacts.length > 0 ? (
        <ul>
          {contacts.map((user) => (
            <li key={user.id}>
              <ContactRow user={user} isChosen={isGroup ? memberIds.includes(user.id) : undefined} onChoose={choose} />
            </li>
          ))}
        </ul>
      ) : (
        <EmptyPlace
          title={search ? "Ningún contacto se llama así." : "Todavía no hay contactos."}
          action={search !== "" && showAll(() => setSearch(""))}
        />
      )}
      {isGroup && (
        <ModalActions className="mt-auto">
          <QuorviPrimaryButton
            disabled={memberIds.length === 0}
            onClick={() => createGroupChat(store, { name: groupName, memberIds })}
            className="col-span-2"
          >
            Crear grupo
          </QuorviPrimaryButton>
        </ModalActions>
      )}
    </QuorviModal>
  );
}

/** Finds all other people whose name or role contains the text. */
function useContacts(search: string): ChatUser[] {
  const users = useChat((state) => state.users);
  const currentUser = useChat((state) => state.currentUser);
  // Both the search and the compared texts are folded in the same way, so they must keep using the
  // same function. If nothing is left of the search after trimming and folding, everyone except
  // the current user matches. The result keeps the order of the `users` map.
  return useMemo(() => {
    const wanted = foldChatSearchText(search.trim());
    return [...users.values()].filter(
      ({ id, name, role }) =>
        id !== currentUser?.id && [name, role].some((text) => foldChatSearchText(text).includes(wanted)),
    );
  }, [users, currentUser, search]);
}

interface ContactRowProps {
  user: ChatUser;
  /** True when the person is chosen. Missing when only one can be chosen. */
  isChosen?: boolean;
  onChoose: (user: ChatUser) => void;
}

/**
 * An undefined `isChosen` leaves out `aria-pressed` as well as the circle, so in a direct chat the
 * row is a plain button, not a switch. The memo compares `user`, `isChosen` and `onChoose`, so
 * choosing one person renders only that person's row again.
 */
const ContactRow = memo(function ContactRow({ user, isChosen, onChoose }: ContactRowProps) {
  return (
    <PersonRow user={user} aria-pressed={isChosen} onClick={() => onChoose(user)}>
      {isChosen !== undefined && (
        <span
          className={`grid size-6 shrink-0 place-items-center rounded-full border ${isChosen ? "border-chosen bg-chosen text-on-chosen" : "border-muted"}`}
        >
          {isChosen && <Check size={15} strokeWidth={3} aria-hidden />}
        </span>
      )}
    </PersonRow>
  );
});
