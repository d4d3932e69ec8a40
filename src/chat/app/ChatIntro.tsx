/*
 * Shows the host's welcome message in a dialog until the person confirms it, and remembers that on
 * the device under the host's key.
 */
import { useState } from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { useChat } from "./chatState";

/** Shows an introduction before the person's first message. Only its button closes it. */
export function ChatIntro() {
  const message = useChat(({ host }) => host.introMessage);
  const storageKey = useChat(({ host }) => host.introStorageKey);
  const [confirmedKey, setConfirmedKey] = useState("");
  // Without a message or a key, nothing is shown. The confirmed key is compared with the current
  // one, so a host with another key still gets its own introduction.
  const isDue = Boolean(message && storageKey) && confirmedKey !== storageKey && readStored(storageKey) !== "1";
  const confirm = () => {
    writeStored(storageKey, "1");
    // Storing alone wouldn't render the component again, so this state closes the dialog.
    setConfirmedKey(storageKey);
  };
  return (
    <QuorviModal isOpen={isDue} title="Bienvenido al modulo de chats" disableBackLayer maxWidth="sm:max-w-md">
      <p className="whitespace-pre-line text-muted">{message}</p>
      <QuorviPrimaryButton onClick={confirm} className="mt-4 w-full">
        Entendido
      </QuorviPrimaryButton>
    </QuorviModal>
  );
}
