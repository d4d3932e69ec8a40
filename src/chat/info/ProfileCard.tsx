/*
 * Shows the profile named by the store's `profile` overlay, as plain details or, for the current
 * user, as a form. The overlay holds both the person and whether they are editing, so the pencil
 * button and a finished save switch modes by writing to the store. Saving asks the host first and
 * changes the chat's own copy only after that has worked. On another person's card a button leads
 * to the direct conversation instead, if the host permits new ones.
 */
import { Pencil, X } from "lucide-react";
import { type ReactNode, useState } from "react";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextArea, QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { ChatButton } from "../app/ChatButton";
import type { OwnDetails } from "../app/chatHost";
import {
  type ChatStore,
  changeOwnDetails,
  closeOverlays,
  openOverlay,
  showChatToast,
  useChat,
  useChatStore,
} from "../app/chatState";
import type { ChatUser } from "../chatParticipant";
import { ChatAvatar } from "../threads/ChatAvatar";
import { openDirectChat } from "../threads/newChats";

/** Shows a person's profile. On their own, people can change what others see. */
export function ProfileCard() {
  const shown = useChat(({ overlays }) => overlays.profile);
  // Without the overlay nothing is mounted, so closing the card also discards what was typed in
  // the form.
  return shown && <OpenCard {...shown} />;
}

/**
 * `isEditing` counts only together with `isOwn`, so an overlay that asks for editing somebody else
 * still shows plain details.
 */
function OpenCard({ user: opened, isEditing }: { user: ChatUser; isEditing: boolean }) {
  const store = useChatStore();
  // The overlay holds the person as they were when the card was opened. The store's entry is
  // preferred, so later changes show up; the opened one serves if the store doesn't list them.
  const user = useChat(({ users }) => users.get(opened.id)) ?? opened;
  const isOwn = useChat(({ currentUser }) => currentUser?.id === opened.id);
  const close = () => closeOverlays(store, "profile");
  return (
    <QuorviModal
      isOpen
      onClose={close}
      hideHeader
      backLayerLabel={`Perfil de ${user.name}`}
      disableBackLayer
      maxWidth="sm:max-w-sm"
      bodyClassName="!p-0"
    >
      <article data-quorvi-chat-profile-card="true">
        <header data-quorvi-chat-profile-header="true" className="flex justify-between p-2">
          <ChatButton label="Cerrar" onClick={close}>
            <X size={20} aria-hidden />
          </ChatButton>
          {isOwn && !isEditing && (
            <ChatButton label="Editar perfil" onClick={() => openOverlay(store, "profile", { user, isEditing: true })}>
              <Pencil size={18} aria-hidden />
            </ChatButton>
          )}
        </header>
        <div data-quorvi-chat-profile-body="true" className="flex flex-col gap-5 px-4 pb-4">
          <div className="-mt-4 flex flex-col items-center text-center">
            <ChatAvatar name={user.name} picture={user.avatar} className="size-24 text-amount" />
            <h2 className="mt-3 max-w-full font-semibold text-title wrap-anywhere">{user.name}</h2>
            <p className="text-muted">{user.role}</p>
          </div>
          {isOwn && isEditing ? <OwnDetailsForm user={user} /> : <Details user={user} isOwn={isOwn} />}
        </div>
      </article>
    </QuorviModal>
  );
}

function Details({ user, isOwn }: { user: ChatUser; isOwn: boolean }) {
  const store = useChatStore();
  // The host decides whether new conversations may begin. When it doesn't allow them, the button
  // is missing even if a conversation with this person exists already.
  const mayBegin = useChat(({ host }) => host.enableNewChats);
  return (
    <>
      <dl className="divide-y divide-line rounded-card border border-line px-4">
        <Detail label="Saludo">{user.bio || "Sin saludo."}</Detail>
        <Detail label="Teléfono">{user.phone || "Sin número."}</Detail>
      </dl>
      {!isOwn && mayBegin && (
        <QuorviPrimaryButton onClick={() => openDirectChat(store, user)}>Enviar mensaje</QuorviPrimaryButton>
      )}
    </>
  );
}

function Detail({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="py-3">
      <dt className="text-muted text-small">{label}</dt>
      <dd className="wrap-anywhere whitespace-pre-line">{children}</dd>
    </div>
  );
}

/**
 * The fields take their values on mounting only, so a change to the user that arrives meanwhile
 * doesn't overwrite what is being typed.
 */
function OwnDetailsForm({ user }: { user: ChatUser }) {
  const store = useChatStore();
  const mayEditPhone = useChat(({ features }) => features.enablePhoneEditing);
  const [bio, setBio] = useState(user.bio);
  const [phone, setPhone] = useState(user.phone);
  const [isSaving, setIsSaving] = useState(false);
  const save = async () => {
    setIsSaving(true);
    // The number is sent even when its field is hidden; it then still has the value from the
    // profile, so the host doesn't lose it. A rejection by the host is handled inside, so the
    // button becomes usable again either way.
    await saveOwnDetails(store, { phone, bio });
    setIsSaving(false);
  };
  return (
    <CheckedForm onSubmit={save} className="flex flex-col gap-4">
      <QuorviTextArea label="Saludo" rows={2} value={bio} onChange={({ target }) => setBio(target.value)} />
      {mayEditPhone && (
        <QuorviTextField
          label="Teléfono"
          type="tel"
          autoComplete="tel"
          value={phone}
          onChange={({ target }) => setPhone(target.value)}
        />
      )}
      <QuorviPrimaryButton type="submit" loading={isSaving}>
        {isSaving ? "Guardando..." : "Guardar cambios"}
      </QuorviPrimaryButton>
    </CheckedForm>
  );
}

/** Saves the details. If the host doesn't store them, they last as long as the chat is open. */
async function saveOwnDetails(store: ChatStore, details: OwnDetails): Promise<void> {
  // The current user is read before waiting, so the check further down concerns the person whose
  // details were saved.
  const { host, currentUser } = store.getState();
  try {
    // If the host gives no handler, this does nothing and the details are changed in the chat
    // alone.
    await host.onUpdateCurrentUser?.(details);
  } catch (error) {
    console.error("Chat profile save failed", error);
    // Leaving here keeps the store's details and the open form untouched, so the input isn't lost
    // and can be submitted again.
    return showChatToast(store, "No se pudo guardar el perfil");
  }
  // Comes after the host's answer, so that others' views of the store never show details that the
  // host refused.
  changeOwnDetails(store, details);
  // The person may have closed the profile or opened another one meanwhile.
  const { profile } = store.getState().overlays;
  // If Ana saves and then opens Luis's card, the ids "luis" and "ana" differ and his card is left
  // alone. If the card was closed, there is no profile, and it isn't opened again. The second
  // condition is needed because two missing ids would count as equal.
  if (profile?.user.id === currentUser?.id && profile) openOverlay(store, "profile", { ...profile, isEditing: false });
  showChatToast(store, "Perfil actualizado");
}
