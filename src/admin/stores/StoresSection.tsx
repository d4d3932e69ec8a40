/*
 * Lists the account's stores, creates new ones and offers the deletions. What somebody has entered
 * lives in a zustand draft fetched by account, not in this component: the open form, the new
 * store, the names being typed and the store waiting for an import. Creating a store closes the
 * form and, if another store was in use, opens the import dialog for the new one. Renaming,
 * archiving and deleting are passed to the actions given as props.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { useStore } from "zustand";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { AdminWindow } from "../AdminWindow";
import type { AdminWindowProps } from "../adminSections";
import type { DeletionActions } from "../deletion/deletionActions";
import { NewStoreForm } from "./NewStoreForm";
import { StoreImportDialog, type StoreImportServices } from "./StoreImportDialog";
import { StoreRow } from "./StoreRow";
import type { StoreActions } from "./storeActions";
import { createNewStoreDraft, getStoresDraft } from "./storesDraft";

interface StoresSectionProps extends AdminWindowProps, StoreImportServices {
  /** The open store. */
  store: StoreRecord;
  /** All stores of the account. */
  stores: readonly StoreRecord[];
  /**
   * Selects the draft, so one account's unfinished entries aren't mixed with another's.
   */
  accountUid: string;
  /** True on devices of the account's owner. Staff devices can only rename and empty their own store. */
  isAccountOwner: boolean;
  actions: StoreActions;
  deletion: DeletionActions;
  /**
   * Called after a store has been created and the draft reset, whether or not an import is
   * offered.
   */
  onStoreReady: () => void;
}

/** Manages the stores of the account and their data. */
export function StoresSection({
  store: openStore,
  stores,
  accountUid,
  isAccountOwner,
  actions,
  deletion,
  onStoreReady,
  restaurantMode,
  onClose,
  ...importServices
}: StoresSectionProps) {
  const say = (store: string, restaurant: string) => (restaurantMode ? restaurant : store);
  const draft = getStoresDraft(accountUid);
  const { isFormOpen, newStore, pendingNames, importTargetId } = useStore(draft);
  // Kept here and not in the draft, since it describes a running call and not something that was
  // entered.
  const [isCreating, setIsCreating] = useState(false);
  // Archived stores are listed below but are not offered as a source for the import.
  const storesInUse = stores.filter(isStoreInUse);

  const createStore = async () => {
    // A second submit while the first is running would create another store.
    if (isCreating) return;
    setIsCreating(true);
    const created = await actions.createBranchStore(newStore);
    setIsCreating(false);
    // Without a created store the form stays open and the draft keeps its entries for another try.
    if (!created) return;
    // storesInUse comes from the render in which creating began, so the new store isn't counted.
    // With one store in use the import is offered; with none there is nothing to copy from, and ""
    // keeps the dialog closed.
    const importTargetId = storesInUse.length > 0 ? created.id : "";
    // One update closes the form, empties it and sets the import target, so no render shows the
    // new store's dialog beside the old entries.
    draft.setState({ isFormOpen: false, newStore: createNewStoreDraft(), importTargetId });
    onStoreReady();
  };
  // Stores the typed name of one store, or forgets it when name is undefined. An empty string is
  // kept, because it means that the field was emptied.
  const keepName = (storeId: string, name: string | undefined) =>
    draft.setState((current) => {
      // Copies the names without this store's entry. From { a: "Norte", b: "Sur" }, forgetting a
      // leaves { b: "Sur" }, and typing "Este" for a gives { b: "Sur", a: "Este" }.
      const { [storeId]: _typed, ...others } = current.pendingNames;
      return { pendingNames: name === undefined ? others : { ...others, [storeId]: name } };
    });

  // The import dialog is mounted only while there is a target, so each new store starts with a
  // fresh request. The target is filtered out of the sources, because by then it can be among the
  // stores in use. Emptying the store works on the open one, not on a row of the list.
  return (
    <AdminWindow id="cleanup" title={say("Tiendas y limpieza", "Sedes y datos del restaurante")} onClose={onClose}>
      {isAccountOwner && (
        <div className="flex flex-col gap-4">
          <QuorviSecondaryButton
            icon={Plus}
            aria-expanded={isFormOpen}
            disabled={isCreating}
            onClick={() => draft.setState({ isFormOpen: !isFormOpen })}
            className="self-start"
          >
            {say("Crear tienda", "Crear sede")}
          </QuorviSecondaryButton>
          {isFormOpen && (
            <NewStoreForm
              draft={newStore}
              isCreating={isCreating}
              restaurantMode={restaurantMode}
              onChange={(change) => draft.setState({ newStore: { ...newStore, ...change } })}
              onSubmit={createStore}
            />
          )}
        </div>
      )}
      {stores.length === 0 && (
        <p className="text-muted">{say("No hay tiendas registradas.", "No hay sedes registradas.")}</p>
      )}
      <ul className="flex flex-col divide-y divide-line">
        {stores.map((store) => (
          <StoreRow
            key={store.id}
            store={store}
            stores={stores}
            typedName={pendingNames[store.id]}
            restaurantMode={restaurantMode}
            isAccountOwner={isAccountOwner}
            onType={(name) => keepName(store.id, name)}
            onRename={async (name) => {
              // The typed name is dropped only if renaming succeeded; the row then shows the
              // store's own name again. After a refusal the text stays in the field.
              if (await actions.renameStore(store, name)) keepName(store.id, undefined);
            }}
            onArchive={() => actions.archiveStore(store, restaurantMode)}
            onReactivate={() => actions.reactivateStore(store)}
            onDelete={() => deletion.deleteStoreCompletely(store, restaurantMode)}
          />
        ))}
      </ul>
      <div className="grid gap-2 border-line border-t pt-6 sm:grid-cols-2">
        <QuorviPrimaryButton
          onClick={() => deletion.formatStore(openStore, restaurantMode)}
          className="bg-bad-ground text-bad"
        >
          Formatear tienda activa
        </QuorviPrimaryButton>
        {isAccountOwner && (
          <QuorviPrimaryButton onClick={deletion.deleteAccountWithBackup} className="bg-bad-ground text-bad">
            Borrar cuenta permanentemente
          </QuorviPrimaryButton>
        )}
      </div>
      {importTargetId && (
        <StoreImportDialog
          {...importServices}
          targetStoreId={importTargetId}
          sources={storesInUse.filter(({ id }) => id !== importTargetId)}
          onClose={() => draft.setState({ importTargetId: "" })}
        />
      )}
    </AdminWindow>
  );
}
