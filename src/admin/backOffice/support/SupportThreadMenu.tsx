/*
 * Offers the actions for one support conversation as entries of the shared menu. The conversation
 * is looked up by its key in the back office state, so the entries follow what that state holds
 * now. Each action runs through one helper, which applies it and then shows a notice of success or
 * failure, and archiving asks for confirmation before that.
 */
import { Archive, Bookmark, BookmarkX, CircleCheck, UserRoundCheck } from "lucide-react";
import type { SupportThreadAction } from "../../../core/backend/supportClient";
import { MenuEntries } from "../../../ui/menu/MenuEntries";
import { useBackOffice } from "../backOffice";
import type { SupportInboxThread } from "./inboxState";
import { applySupportThreadAction } from "./inboxThread";
import type { SupportInboxProps } from "./supportInboxProps";

interface SupportThreadMenuProps extends Pick<SupportInboxProps, "showNotification" | "setConfirmDialog"> {
  threadKey: string;
  /** The person who decides. */
  actor: string;
  onClose: () => void;
}

/** The menu of actions for a whole conversation. */
export function SupportThreadMenu({ threadKey, actor, onClose, ...services }: SupportThreadMenuProps) {
  const { showNotification, setConfirmDialog } = services;
  const thread = useBackOffice(({ threads }) => threads.find(({ key }) => key === threadKey));
  // The conversation can leave the list while the menu is open, as archiving removes it from the
  // state.
  if (!thread) return null;
  // Returns a function instead of acting at once, so the result fits both an entry's `open` and
  // the dialog's `action`. The failure notice is the second argument of `then`, so it answers a
  // failed update and not an error from the success notice.
  const apply = (action: SupportThreadAction, notice: string) => () =>
    applySupportThreadAction(thread, action, actor).then(
      () => showNotification(notice),
      () => showNotification("No se pudo actualizar el hilo de soporte", "error"),
    );
  const archive = () =>
    setConfirmDialog({
      title: "Archivar chat de soporte",
      msg: `Se archivara el hilo de ${nameThread(thread)}. No se borraran mensajes fisicamente.`,
      confirmText: "Archivar",
      action: apply("archive", "Chat archivado"),
    });
  const entries = [
    thread.preserved
      ? {
          label: "Quitar conservado",
          icon: BookmarkX,
          open: apply("unpreserve", "Hilo quitado de conservados"),
        }
      : { label: "Conservar hilo", icon: Bookmark, open: apply("preserve", "Hilo conservado") },
    {
      label: "Marcar resuelto",
      icon: CircleCheck,
      open: apply("resolve", "Chat marcado como resuelto. Se conservara 3 meses salvo que lo marques como conservar."),
    },
    {
      label: "Escalar a developer",
      icon: UserRoundCheck,
      open: apply("escalate", "Caso escalado para atencion humana."),
    },
    { label: "Archivar manualmente", icon: Archive, open: archive, startsGroup: true, isDangerous: true },
  ];
  return <MenuEntries entries={entries} onClose={onClose} />;
}

/**
 * Names that are unknown are empty strings, which `||` skips and `??` would not.
 */
const nameThread = ({ storeName, clientName, clientUid }: SupportInboxThread) => storeName || clientName || clientUid;
