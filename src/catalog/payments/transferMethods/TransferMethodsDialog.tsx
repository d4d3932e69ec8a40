/*
 * Shows the registered transfer methods in a dialog, each with buttons to hide or show, edit and
 * delete it. The methods come from the overview of the payment settings, and the rows keep no
 * copy. Hiding and deleting go through run, which sends the request and then reloads the overview,
 * so a row changes or vanishes when the new overview arrives. Adding and editing open
 * TransferMethodEditor on top of the list.
 */
import { Eye, EyeOff, KeyRound, Landmark, Pencil, Trash2 } from "lucide-react";
import { useState } from "react";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { RowButton } from "../../../ui/controls/RowButton";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { PaymentSettings } from "../usePaymentSettings";
import { TransferMethodEditor } from "./TransferMethodEditor";
import { accountTypes, type CatalogBankAccount, MOST_TRANSFER_METHODS } from "./transferMethod";

interface TransferMethodsDialogProps {
  payments: PaymentSettings;
  restaurantMode: boolean;
  onClose: () => void;
}

/** Lists the accounts and keys to which buyers transfer money. */
export function TransferMethodsDialog({ payments, restaurantMode, onClose }: TransferMethodsDialogProps) {
  const { overview, canManage, busyKey } = payments;
  const { transferMethods } = overview;
  // Has three states: undefined means that no editor is open, an empty object opens it for a new
  // method, and an object with a method opens it for that one. Closing sets it to undefined, which
  // unmounts the editor and drops its draft, so the next opening starts afresh.
  const [edited, setEdited] = useState<{ method?: CatalogBankAccount }>();
  const who = restaurantMode ? "comensal o cliente que crea el pedido" : "comprador que crea una orden";
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Metodos para transferencia"
      mobileFull
      backLayerId="catalog-payments:bank-accounts"
      backLayerLabel="Metodos para transferencia"
      bodyClassName="flex flex-col gap-4"
    >
      <p className="text-muted">
        Registra hasta cinco cuentas o llaves Bre-B independientes. Los datos se cifran y solo se revelan al {who}.
      </p>
      {transferMethods.length === 0 ? (
        <EmptyPlace text="Aun no hay metodos inscritos." />
      ) : (
        <ul className="divide-y divide-line rounded-card border border-line">
          {transferMethods.map((method) => (
            <TransferMethodRow
              key={method.id}
              method={method}
              payments={payments}
              onEdit={() => setEdited({ method })}
            />
          ))}
        </ul>
      )}
      <QuorviPrimaryButton
        disabled={!canManage || busyKey !== "" || transferMethods.length >= MOST_TRANSFER_METHODS}
        onClick={() => setEdited({})}
      >
        Añadir
      </QuorviPrimaryButton>
      {edited && (
        <TransferMethodEditor stored={edited.method} payments={payments} onClose={() => setEdited(undefined)} />
      )}
    </QuorviModal>
  );
}

interface TransferMethodRowProps {
  method: CatalogBankAccount;
  payments: PaymentSettings;
  onEdit: () => void;
}

function TransferMethodRow({ method, payments, onEdit }: TransferMethodRowProps) {
  const { id, transferMethod, bank, accountType, numberMasked, transferKeyMasked } = method;
  const { run, client, place, canManage, busyKey } = payments;
  const isKey = transferMethod === "breb";
  // A method counts as visible unless enabled is exactly false. The draft uses the same rule, so a
  // method without the value is shown and edited as visible.
  const isVisible = method.enabled !== false;
  // Any value that isn't in the list is shown as savings, which matches how toBankAccountDraft
  // reads it.
  const typeLabel = accountTypes.find(({ value }) => value === accountType)?.label ?? "Ahorros";
  const request = { ...place, accountId: id };
  // There is one busy key for all payment operations, so while one runs, the buttons of every row
  // are blocked, not just those of the affected row.
  const isBlocked = !canManage || busyKey !== "";
  // The id is part of both keys, so that only the pressed button shows progress. For the id "a",
  // the key is "bank-account-enabled-a", and no button in row "b" matches it.
  const visibilityKey = `bank-account-enabled-${id}`;
  const deletionKey = `delete-account-${id}`;
  // Names what a press will do, not the present state: a visible method offers to hide it.
  const toggleLabel = isVisible ? "Ocultar" : "Mostrar";
  // Sends the opposite of the visibility shown at the press. The message is chosen from the same
  // old value, so a visible method is reported as hidden.
  const toggleBankAccountVisibility = () =>
    run(
      visibilityKey,
      () => client.setBankAccountEnabled({ ...request, enabled: !isVisible }),
      isVisible ? "Metodo oculto para transferencias." : "Metodo visible para transferencias.",
    );
  const isToggling = busyKey === visibilityKey;
  const isDeleting = busyKey === deletionKey;
  const Icon = isKey ? KeyRound : Landmark;
  return (
    <li className="flex items-center gap-3 py-2 pr-1 pl-3">
      <Icon size={20} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 font-medium">
          <span className="break-words">{isKey ? "Llave Bre-B" : bank}</span>
          {!isVisible && <QuorviStatusBadge label="Oculta" />}
        </p>
        <p className="text-muted text-small tabular-nums">{isKey ? bank : `${typeLabel} ${numberMasked}`}</p>
        {isKey && <p className="break-all text-muted text-small">{transferKeyMasked}</p>}
      </div>
      <div className="flex shrink-0">
        <RowButton
          icon={isVisible ? EyeOff : Eye}
          name={`${toggleLabel} metodo ${bank}`}
          title={isToggling ? "Actualizando..." : toggleLabel}
          isBusy={isToggling}
          disabled={isBlocked}
          onClick={toggleBankAccountVisibility}
        />
        <RowButton icon={Pencil} name={`Editar metodo ${bank}`} title="Editar" disabled={isBlocked} onClick={onEdit} />
        <RowButton
          icon={Trash2}
          name={`${isDeleting ? "Eliminando" : "Eliminar"} metodo ${bank}`}
          title={isDeleting ? "Eliminando..." : "Eliminar"}
          isBusy={isDeleting}
          disabled={isBlocked}
          onClick={() => run(deletionKey, () => client.deleteBankAccount(request), "Metodo eliminado.")}
        />
      </div>
    </li>
  );
}
