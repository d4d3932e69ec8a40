/*
 * Picks an account's conversations out of the back office's shared list and shows them as buttons
 * that open a thread. The hook is separate from the section, so the account cards and the dialog's
 * figures filter the same list by the same rule. Nothing is kept in local state: a reload goes
 * through the back office, and its result comes back through the subscribed values.
 */
import { RefreshCw } from "lucide-react";
import { useMemo } from "react";
import type { DeveloperClientRecord } from "../../core/rules/accountRecords";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { AccountSection } from "./AccountSection";
import { openSupportThread, reloadSupportInbox, useBackOffice } from "./backOffice";
import { isThreadOf, type SupportInboxThread } from "./support/inboxState";

/** Returns the account's conversations with support, as far as the inbox has read them. */
export function useAccountThreads(client: DeveloperClientRecord): readonly SupportInboxThread[] {
  // The selector returns the whole list and the filter runs outside it, so useMemo can hand out
  // the same array until the threads or the client object change.
  const threads = useBackOffice((office) => office.threads);
  return useMemo(() => threads.filter((thread) => isThreadOf(thread, client)), [threads, client]);
}

export function AccountSupport({ client }: { client: DeveloperClientRecord }) {
  const threads = useAccountThreads(client);
  // While a reload runs, only the button changes. The threads that are already known stay on
  // screen and can still be opened.
  const isLoading = useBackOffice(({ areThreadsLoading }) => areThreadsLoading);
  return (
    <AccountSection
      title="Soporte a tienda"
      actions={
        <QuorviSecondaryButton icon={RefreshCw} disabled={isLoading} onClick={reloadSupportInbox}>
          {isLoading ? "Cargando..." : "Actualizar"}
        </QuorviSecondaryButton>
      }
    >
      {threads.length > 0 ? (
        <ul className="flex flex-col gap-2">
          {threads.map((thread) => (
            <li key={thread.key}>
              <ThreadButton thread={thread} accountUid={client.uid} />
            </li>
          ))}
        </ul>
      ) : (
        <p className="text-muted">No hay hilos cargados para esta cuenta.</p>
      )}
    </AccountSection>
  );
}

/**
 * The uid comes from the account under which the thread is listed, not from the thread itself, and
 * may be undefined because a directory row need not have one.
 */
function ThreadButton({ thread, accountUid }: { thread: SupportInboxThread; accountUid: string | undefined }) {
  return (
    <button
      type="button"
      onClick={() => openSupportThread(thread, accountUid)}
      className="flex min-h-11 w-full items-center gap-3 rounded-control border border-line px-3 py-2 text-left hover:border-ink"
    >
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{thread.storeName || thread.clientName || "Tienda"}</span>
        <span className="block truncate text-muted text-small">{thread.lastMessage || "Sin ultimo mensaje"}</span>
      </span>
      {thread.unreadDeveloper && <QuorviStatusBadge tone="warning" label="Pendiente developer" />}
    </button>
  );
}
