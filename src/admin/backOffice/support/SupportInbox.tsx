import { lazy, Suspense, useEffect, useRef } from "react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import { closeSupportInbox, useBackOffice } from "../backOffice";
import { dropRunningLoad, loadSupportInbox, refreshSupportInbox } from "./inboxThread";
import type { SupportInboxProps } from "./supportInboxProps";

const InboxChat = lazy(() => import("./InboxChat"));

const REFRESH_MS = 60_000;

/**
 * Shows the conversations of all stores with Quorvi's staff. They are read as soon as the back office opens, because
 * its list shows who waits for an answer.
 */
export function SupportInbox(props: SupportInboxProps) {
  const isOpen = useBackOffice(({ isInboxOpen }) => isInboxOpen);
  const isAccountOpen = useBackOffice(({ selectedAccount }) => selectedAccount !== "");
  const reloads = useBackOffice(({ inboxReloads }) => inboxReloads);
  const account = useBackOffice(({ inboxAccount }) => inboxAccount);
  const openKey = useRef("");
  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening and each request reads the list anew
  useEffect(() => {
    loadSupportInbox();
    const look = () => {
      if (!document.hidden) refreshSupportInbox(openKey.current);
    };
    const timer = setInterval(look, REFRESH_MS);
    // Messages that were written without a network are sent once it returns.
    window.addEventListener("online", look);
    document.addEventListener("visibilitychange", look);
    return () => {
      clearInterval(timer);
      window.removeEventListener("online", look);
      document.removeEventListener("visibilitychange", look);
    };
  }, [isAccountOpen, isOpen, reloads]);
  useEffect(() => dropRunningLoad, []);
  return (
    <QuorviModal
      isOpen={isOpen}
      onClose={closeSupportInbox}
      title={account ? "Soporte de la cuenta" : "Soporte a tiendas"}
      fullscreen
      // "Back" first closes what is open within the chat.
      backLayerPriority={600}
      bodyClassName="relative flex flex-col overflow-hidden! p-0!"
    >
      <InboxError />
      <Suspense fallback={<ScreenLoading label="Cargando conversaciones..." />}>
        <InboxChat
          {...props}
          account={account}
          onOpenThread={(key) => {
            openKey.current = key;
          }}
        />
      </Suspense>
      <FirstLoading />
    </QuorviModal>
  );
}

function InboxError() {
  const error = useBackOffice(({ inboxError }) => inboxError);
  if (!error) return null;
  return (
    <div
      role="alert"
      className="flex flex-wrap items-center gap-2 border-line border-b bg-bad-ground px-4 py-2 text-bad"
    >
      <p className="min-w-0 flex-1">{error}</p>
      <QuorviSecondaryButton onClick={() => loadSupportInbox()}>Reintentar</QuorviSecondaryButton>
    </div>
  );
}

function FirstLoading() {
  const isFirst = useBackOffice(({ areThreadsLoading, threads }) => areThreadsLoading && !threads.length);
  if (!isFirst) return null;
  return (
    <div className="absolute inset-0 z-10 grid bg-surface">
      <ScreenLoading
        label="Cargando conversaciones de soporte"
        description="Estamos preparando los mensajes de las tiendas."
      />
    </div>
  );
}
