/*
 * Checks that the user is a developer, then joins the directory with the accounts fetched since,
 * turns them into store rows and filters these by the search. The selected account and the support
 * threads live in the back office's shared state, so a card, a conversation or the trash can
 * change what is open without passing through this page. The dialog follows from the selection: a
 * key that matches a row opens it, and a key without a row first has its account fetched. Deletion
 * and restoring go through the trash hook, which clears the selection after a deletion.
 */
import { CodeXml, Lock, MessageCircle, RefreshCw, Trash2 } from "lucide-react";
import { useEffect, useMemo, useState } from "react";
import { getDeveloperClientRowKey } from "../../core/rules/directoryRows";
import { isDeveloperEmail } from "../../core/rules/profiles";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import { NoticePage } from "../../ui/NoticePage";
import { PageHead } from "../../ui/PageHead";
import { AccountsPanel } from "./AccountsPanel";
import type { AccountDirectory } from "./accountDirectory";
import { findAccountRow, joinAccounts, listAccountRows, searchClients } from "./accountRows";
import {
  addAccount,
  openSupportInbox,
  refreshAccounts,
  reloadSupportInbox,
  selectAccount,
  useBackOffice,
  useBackOfficeVisit,
} from "./backOffice";
import { DeveloperAccountDialog } from "./DeveloperAccountDialog";
import { SupportInbox } from "./support/SupportInbox";
import { AccountTrashDialog } from "./trash/AccountTrashDialog";
import { useAccountTrash } from "./trash/useAccountTrash";
import type { Reviewer } from "./verification/decideVerification";

interface DeveloperConsoleProps {
  /** The signed-in user, as the cloud's service reports it. */
  user: Reviewer | null;
  /**
   * Only the starting point of the list; accounts that were refreshed or added later are joined to
   * it below.
   */
  directory: AccountDirectory;
  /**
   * Calls back when somebody opens the notice of a store's message, which should open the inbox. Returns a function
   * that stops this.
   */
  answerSupportRequests: (open: () => void) => () => void;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
}

/** The page where Quorvi's staff look after their clients' accounts. The cloud checks their rights itself. */
export function DeveloperConsole(props: DeveloperConsoleProps) {
  const { user } = props;
  // The hooks that load accounts, threads and trash sit in OpenConsole, so for anybody else they
  // don't even run. The check also narrows the user to a value that isn't null.
  if (user && isDeveloperEmail(user.email)) return <OpenConsole {...props} user={user} />;
  return <NoticePage icon={Lock} title="Panel disponible solo para el desarrollador." />;
}

function OpenConsole(props: DeveloperConsoleProps & { user: Reviewer }) {
  const { user, directory, answerSupportRequests, showNotification, setConfirmDialog } = props;
  const refreshedAccounts = useBackOffice((office) => office.refreshedAccounts);
  const selectedAccount = useBackOffice((office) => office.selectedAccount);
  // Counts conversations, not messages: two threads that wait for an answer give "Soporte (2)",
  // however many messages they hold.
  const unread = useBackOffice(({ threads }) => threads.filter((thread) => thread.unreadDeveloper).length);
  const [query, setQuery] = useState("");
  // The steps are memoized one by one, so typing in the search filters the rows again without
  // joining and listing the accounts anew.
  const accounts = useMemo(
    () => joinAccounts(directory.accounts, refreshedAccounts),
    [directory.accounts, refreshedAccounts],
  );
  const rows = useMemo(() => listAccountRows(accounts), [accounts]);
  const clients = useMemo(() => searchClients(rows, query), [rows, query]);
  // Looked up among all rows and not among the search results, so an open dialog stays open when
  // the search no longer matches its account.
  const selected = findAccountRow(rows, selectedAccount);
  // An empty selection closes the dialog once its account is deleted.
  const trash = useAccountTrash({
    makerUid: user.uid,
    showNotification,
    setConfirmDialog,
    onAccountDeleted: () => selectAccount(""),
    refreshDirectory: refreshAccounts,
  });

  useBackOfficeVisit();
  // Passes a key on only while no row matches it. As soon as the row appears, the argument becomes
  // empty and the hook has nothing left to do.
  useMissingAccount(selected ? "" : selectedAccount);
  // The returned function is the effect's cleanup, so the page stops answering when it goes away
  // or gets another answerSupportRequests. The reload is started before the inbox opens, because
  // the message in the notice may be newer than the threads that were read.
  useEffect(
    () =>
      answerSupportRequests(() => {
        reloadSupportInbox();
        openSupportInbox();
      }),
    [answerSupportRequests],
  );

  // Both outcomes are turned into a message, so the promise given to the button doesn't reject
  // when the refresh fails.
  const refresh = () =>
    refreshAccounts().then(
      () => showNotification("Panel developer actualizado"),
      () => showNotification("No se pudo actualizar el panel developer", "error"),
    );

  // The number in the title counts the rows left by the search, so an account with three matching
  // stores adds 3. The dialog has the row's key as its React key: switching to another store
  // mounts it afresh instead of carrying over state from the previous one.
  return (
    <div className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <PageHead
        over="Developer"
        icon={CodeXml}
        title={`Panel unificado de cuentas (${clients.length})`}
        actions={
          <>
            <QuorviSecondaryButton
              icon={Trash2}
              loading={trash.isLoading}
              onClick={() => trash.loadAccountTrash({ open: true })}
              className="grow"
            >
              {trash.entries.length ? `Papelera (${trash.entries.length})` : "Papelera"}
            </QuorviSecondaryButton>
            <RefreshButton onRefresh={refresh} />
            <QuorviSecondaryButton icon={MessageCircle} onClick={() => openSupportInbox()} className="grow">
              {unread ? `Soporte (${unread})` : "Soporte"}
            </QuorviSecondaryButton>
          </>
        }
      />
      <AccountsPanel
        clients={clients}
        query={query}
        onSearch={setQuery}
        state={directory.state}
        showNotification={showNotification}
      />
      {selected && (
        <DeveloperAccountDialog
          key={getDeveloperClientRowKey(selected)}
          row={selected}
          reviewer={user}
          isDeleting={trash.operationKey === selected.uid}
          onDelete={() => trash.inspectClientAccountDeletion(selected)}
          onClose={() => selectAccount("")}
          showNotification={showNotification}
        />
      )}
      <SupportInbox user={user} rows={rows} showNotification={showNotification} setConfirmDialog={setConfirmDialog} />
      <AccountTrashDialog
        {...trash}
        onRefresh={() => trash.loadAccountTrash()}
        onRestore={trash.restoreAccountFromTrash}
        onClose={trash.closeAccountTrash}
      />
    </div>
  );
}

/** Adds an account that a conversation leads to, when the list doesn't contain it. */
function useMissingAccount(selectedAccount: string): void {
  useEffect(() => {
    // The part before the first colon is the account's uid: "u1:s1" gives "u1". An empty selection
    // gives an empty uid, and nothing is fetched.
    const [uid = ""] = selectedAccount.split(":");
    // A failure stays silent. The selection then still has no row, so no dialog opens, and the
    // fetch isn't repeated until the key changes.
    if (uid) addAccount(uid).catch(() => {});
  }, [selectedAccount]);
}

function RefreshButton({ onRefresh }: { onRefresh: () => Promise<void> }) {
  // Kept in the button itself, so the label follows only the refreshes started here and the rest
  // of the page needn't render again for it.
  const [isRefreshing, setIsRefreshing] = useState(false);
  const refresh = () => {
    setIsRefreshing(true);
    // The label is reset after success and failure alike. The promise is handed back, so the
    // button that was pressed can follow it to its end.
    return onRefresh().finally(() => setIsRefreshing(false));
  };
  return (
    // On phones the other two buttons share a line.
    <QuorviSecondaryButton icon={RefreshCw} onClick={refresh} className="grow max-sm:order-last">
      {isRefreshing ? "Actualizando..." : "Actualizar cuentas"}
    </QuorviSecondaryButton>
  );
}
