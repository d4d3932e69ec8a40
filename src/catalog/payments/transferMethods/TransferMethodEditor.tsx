/*
 * Shows the form in which a transfer method is added or changed. One draft in the state of
 * TransferMethodEditor holds the values, and the field groups receive it together with a change
 * function, so they keep no state of their own. The draft's kind decides whether the account
 * fields or the Bre-B key fields appear between the bank and the holder. Saving goes through run
 * of the payment settings, which lets one operation run at a time and reloads the overview
 * afterwards. The form closes after a success and otherwise stays open with its draft.
 */
import { useState } from "react";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviTextArea, QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { PaymentSettings } from "../usePaymentSettings";
import {
  chooseKeyType,
  chooseTransferMethod,
  isBankAccountDraftValid,
  keepsStoredValue,
  toBankAccountDraft,
} from "./bankAccountDraft";
import {
  type AccountType,
  accountTypes,
  type BrebKeyType,
  brebKeyTypeOptions,
  type CatalogBankAccount,
  type CatalogBankAccountDraft,
  findBrebKeyOption,
  type HolderDocumentType,
  holderDocumentTypes,
  transferMethodKinds,
} from "./transferMethod";

interface TransferMethodEditorProps {
  /** The stored method. Undefined for a new one. */
  stored: CatalogBankAccount | undefined;
  payments: PaymentSettings;
  onClose: () => void;
}

export function TransferMethodEditor({ stored, payments, onClose }: TransferMethodEditorProps) {
  const { run, client, place, canManage, busyKey, error } = payments;
  // The draft is built once, when the form is mounted. A later reload of the overview therefore
  // doesn't overwrite what was typed, and another method needs a newly mounted form.
  const [draft, setDraft] = useState(() => toBankAccountDraft(stored));
  // Merges into the latest draft, not the one of this render, so two changes before the next
  // render are both kept.
  const change = (changes: Partial<CatalogBankAccountDraft>) => setDraft((current) => ({ ...current, ...changes }));
  // Only a failure of this form is shown, and no earlier one.
  const [isRefused, setRefused] = useState(false);
  const isKey = draft.transferMethod === "breb";
  // Sends the whole draft. An existing method carries its id, while a new one has none.
  const saveBankAccountDraft = async () => {
    const added = isKey ? "Llave Bre-B guardada." : "Cuenta bancaria guardada.";
    const action = () => client.saveBankAccount({ ...place, account: draft });
    // The result is true only after the action succeeded and the overview was asked for again. A
    // failed reload doesn't count as a failed save, because load catches its own errors. False
    // also comes back when run refuses to start, such as during another operation.
    if (await run("save-account", action, stored ? "Metodo de transferencia actualizado." : added)) onClose();
    else setRefused(true);
  };
  const fields = { draft, stored, change, disabled: !canManage };
  // A running operation blocks submitting here, whichever button started it, but the form only
  // appears as saving for its own key. The kind is changed through chooseTransferMethod and not
  // through change, because the number, key type and key must be emptied with it.
  return (
    <FormDialog
      onClose={onClose}
      onSubmit={saveBankAccountDraft}
      title={stored ? "Editar metodo de transferencia" : "Agregar metodo de transferencia"}
      submitLabel={stored ? "Guardar cambios" : "Guardar"}
      canSubmit={canManage && busyKey === "" && isBankAccountDraftValid(draft, stored)}
      isSaving={busyKey === "save-account"}
      fault={isRefused ? error : ""}
      mobileFull
      closeOnBackdrop={false}
      backLayerId="catalog-payments:bank-account-editor"
      backLayerLabel="Anadir metodo de transferencia"
      backLayerPriority={1_100}
    >
      <QuorviSegmentedControl
        aria-label="Tipo de metodo de transferencia"
        value={draft.transferMethod}
        options={transferMethodKinds.map((kind) => ({ ...kind, disabled: !canManage }))}
        onChange={(kind) => setDraft(chooseTransferMethod(draft, kind))}
      />
      <QuorviTextField
        label="Entidad financiera"
        placeholder="Nombre del banco o entidad"
        value={draft.bank}
        disabled={!canManage}
        onChange={({ target }) => change({ bank: target.value })}
      />
      {isKey ? <KeyFields {...fields} /> : <AccountFields {...fields} />}
      <HolderFields {...fields} />
      <QuorviTextArea
        label="Instrucciones"
        placeholder="Instrucciones opcionales"
        rows={3}
        value={draft.instructions}
        disabled={!canManage}
        onChange={({ target }) => change({ instructions: target.value })}
      />
    </FormDialog>
  );
}

/**
 * What the three field groups share. They need the stored method besides the draft, because the
 * draft lacks the masked values that the placeholders show.
 */
interface FieldsProps {
  draft: CatalogBankAccountDraft;
  stored: CatalogBankAccount | undefined;
  change: (changes: Partial<CatalogBankAccountDraft>) => void;
  disabled: boolean;
}

function AccountFields({ draft, stored, change, disabled }: FieldsProps) {
  // Whether the number may stay empty. It is false for a new method and for a stored key that was
  // switched to an account, and then a number must be typed.
  const isKept = keepsStoredValue(draft, stored);
  return (
    <>
      <LabelledField label="Tipo de cuenta">
        <QuorviSelect
          ariaLabel="Tipo de cuenta"
          modalTitle="Tipo de cuenta"
          backLayerId="catalog-payments:bank-account-type"
          value={draft.accountType}
          options={accountTypes}
          disabled={disabled}
          onChange={(accountType) => change({ accountType: accountType as AccountType })}
        />
      </LabelledField>
      <QuorviTextField
        label="Numero de cuenta"
        inputMode="numeric"
        autoComplete="off"
        placeholder={isKept ? `Conservar ${stored?.numberMasked}` : "Numero de cuenta"}
        hint={isKept && "Dejalo vacio para conservar el numero registrado."}
        value={draft.number}
        disabled={disabled}
        onChange={({ target }) => change({ number: target.value })}
      />
    </>
  );
}

const KEY_HINT =
  "Debe ser una llave ya registrada en la zona Bre-B de esta entidad. Quorvi no registra llaves ante el banco.";

function KeyFields({ draft, stored, change, disabled }: FieldsProps) {
  // This follows the chosen type. With a stored phone key, choosing email makes it false, so a new
  // key is required. Going back to phone makes it true again, and the empty field then means the
  // stored key.
  const isKept = keepsStoredValue(draft, stored);
  // For the empty type this finds the prompt entry, which has no placeholder or input mode. That
  // doesn't matter, as the key field is only rendered once a type is chosen.
  const option = findBrebKeyOption(draft.transferKeyType);
  return (
    <>
      <LabelledField label="Tipo de llave Bre-B">
        <QuorviSelect
          ariaLabel="Tipo de llave Bre-B"
          modalTitle="Tipo de llave Bre-B"
          backLayerId="catalog-payments:breb-key-type"
          value={draft.transferKeyType}
          options={brebKeyTypeOptions}
          disabled={disabled}
          onChange={(type) => change(chooseKeyType(draft, type as BrebKeyType))}
        />
      </LabelledField>
      {draft.transferKeyType && (
        <QuorviTextField
          label="Llave registrada"
          inputMode={option?.inputMode}
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          placeholder={isKept ? `Conservar ${stored?.transferKeyMasked}` : option?.placeholder || "Llave Bre-B"}
          hint={isKept ? `Dejala vacia para conservar la llave registrada. ${KEY_HINT}` : KEY_HINT}
          value={draft.transferKey}
          disabled={disabled}
          onChange={({ target }) => change({ transferKey: target.value })}
        />
      )}
    </>
  );
}

/**
 * The holder applies to both kinds. Unlike the number or key, an empty document is accepted for
 * any stored method, even after its kind was switched, so the hint depends on stored alone.
 */
function HolderFields({ draft, stored, change, disabled }: FieldsProps) {
  return (
    <>
      <QuorviTextField
        label="Titular"
        placeholder="Nombre completo del titular"
        value={draft.holderName}
        disabled={disabled}
        onChange={({ target }) => change({ holderName: target.value })}
      />
      <LabelledField label="Tipo de documento">
        <QuorviSelect
          ariaLabel="Tipo de documento"
          modalTitle="Tipo de documento"
          backLayerId="catalog-payments:bank-document-type"
          value={draft.holderDocumentType}
          options={holderDocumentTypes}
          disabled={disabled}
          onChange={(type) => change({ holderDocumentType: type as HolderDocumentType })}
        />
      </LabelledField>
      <QuorviTextField
        label="Documento"
        // Passport numbers contain letters.
        inputMode={draft.holderDocumentType === "Pasaporte" ? "text" : "numeric"}
        autoComplete="off"
        placeholder={stored ? `Conservar ${stored.holderDocumentMasked}` : "Documento del titular"}
        hint={stored && "Dejalo vacio para conservar el documento registrado."}
        value={draft.holderDocument}
        disabled={disabled}
        onChange={({ target }) => change({ holderDocument: target.value })}
      />
    </>
  );
}
