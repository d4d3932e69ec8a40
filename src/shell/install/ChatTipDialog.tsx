/*
 * Waits a moment after a chat tab opens and then shows a tip, unless the device has it stored as
 * read. Both ways of closing it go through the same function, which stores the mark.
 */
import { useEffect, useState } from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { useNavigation } from "../state/navigation";

const TIP_KEY = "quorvi-chat-install-tip-v1";
const TIP_DELAY_MS = 700;

/** Tells people who have installed the chat as an application of its own, once, where the chats are now. */
export function ChatTipDialog() {
  const isChatOpen = useNavigation(({ activeTab }) => activeTab === "internalChat" || activeTab === "support");
  const [isOpen, setIsOpen] = useState(false);
  useEffect(() => {
    // The mark is written on closing, not on showing: after a reload with the tip still open, it
    // comes again.
    if (!isChatOpen || readStored(TIP_KEY) === "1") return;
    const timer = setTimeout(() => setIsOpen(true), TIP_DELAY_MS);
    // Leaving the chats within the 700 ms cancels the tip. Moving between the two chat tabs keeps
    // isChatOpen true, so the timer runs on.
    return () => clearTimeout(timer);
  }, [isChatOpen]);
  const dismissChatInstallTip = () => {
    writeStored(TIP_KEY, "1");
    setIsOpen(false);
  };
  return (
    <QuorviModal isOpen={isOpen} onClose={dismissChatInstallTip} title="Quorvi Chat" maxWidth="sm:max-w-sm">
      <p className="mb-6 text-muted">Los chats ahora se usan integrados dentro de Quorvi.</p>
      <QuorviPrimaryButton onClick={dismissChatInstallTip} className="w-full">
        Entendido
      </QuorviPrimaryButton>
    </QuorviModal>
  );
}
