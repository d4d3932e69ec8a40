/*
 * Shows one store with its name field and the buttons to save, archive, reactivate and delete it.
 * The typed name lives in the parent, which gets each edit through onType and passes it back as
 * typedName. An archived store's name is read-only, and its row offers reactivating in place of
 * archiving. The actions themselves are the parent's.
 */
import { Archive, Check, Trash2 } from "lucide-react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { toLowerText } from "../../core/rules/text";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { useClickGuard } from "../../ui/controls/useClickGuard";

interface StoreRowProps {
  store: StoreRecord;
  /** All stores of the account. Two with the same name would have the same public address. */
  stores: readonly StoreRecord[];
  /** The name that somebody is typing. While it is undefined, the field shows the store's name. */
  typedName: string | undefined;
  restaurantMode: boolean;
  /**
   * Archiving, reactivating and deleting are shown to the owner only; the name can be changed
   * without it.
   */
  isAccountOwner: boolean;
  /**
   * Gets the whole text after each edit, untrimmed, and has to lead to a new typedName, or the
   * field would not change.
   */
  onType: (name: string) => void;
  /**
   * Gets the name as the field shows it, untrimmed. The parent has to clear typedName once
   * renaming has worked.
   */
  onRename: (name: string) => Promise<void>;
  onArchive: () => void;
  onReactivate: () => Promise<void>;
  onDelete: () => void;
}

/**
 * The handlers are gathered in "on", so a prop added to the interface and not named here ends up
 * among them.
 */
export function StoreRow({ store, stores, typedName, restaurantMode, isAccountOwner, ...on }: StoreRowProps) {
  const say = (shop: string, restaurant: string) => (restaurantMode ? restaurant : shop);
  const isInUse = isStoreInUse(store);
  // An archived store ignores a name that was typed before: with "Norte" typed for the archived
  // store "Centro", the field shows "Centro". An emptied field stays empty, because "" is not
  // undefined.
  const name = (isInUse ? typedName : undefined) ?? store.name ?? "";
  // Ignores case and outer spaces, so " Centro" and "centro" count as the same name.
  const normalize = (text: unknown) => toLowerText(text).trim();
  // Leaves out the store itself, which would otherwise match its own name. The result only shows a
  // hint below the row and doesn't stop the renaming.
  const isNameTaken = stores.some((other) => other.id !== store.id && normalize(other.name) === normalize(name));
  // Renaming also publishes the catalog again, which can take a minute.
  const { pending: isRenaming, handleClick: rename } = useClickGuard(() => on.onRename(name));
  // These buttons have an icon and no text, so the label goes both to screen readers and into the
  // tooltip.
  const describe = (label: string) => ({ "aria-label": label, title: label });
  // The form carries its data-quorvi-update-block mark from the first edit until typedName is
  // undefined again, even if the text is back to the saved name.
  return (
    <li aria-label={store.name} className={`py-4 first:pt-0 last:pb-0 ${isInUse ? "" : "text-muted"}`}>
      <div className="quorvi-field-row flex flex-wrap gap-2">
        <CheckedForm
          tellsFaults
          data-quorvi-update-block={typedName === undefined ? undefined : "true"}
          onSubmit={() => rename(undefined)}
          className="quorvi-field-row flex min-w-0 flex-1 basis-64 gap-2"
        >
          <QuorviTextField
            id={`store-name-${store.id}`}
            required
            label={say("Nombre de tienda", "Nombre de sede")}
            value={name}
            disabled={!isInUse}
            onChange={({ target }) => on.onType(target.value)}
            className="min-w-0 flex-1"
          />
          {isInUse && (
            <QuorviSecondaryButton
              type="submit"
              icon={Check}
              loading={isRenaming}
              {...describe(say("Guardar nombre de tienda", "Guardar nombre de sede"))}
            />
          )}
        </CheckedForm>
        {isAccountOwner && (
          <div className="flex items-center gap-2">
            {isInUse ? (
              <QuorviSecondaryButton
                icon={Archive}
                onClick={on.onArchive}
                {...describe(say("Archivar tienda", "Archivar sede"))}
              />
            ) : (
              <QuorviSecondaryButton onClick={on.onReactivate}>Reactivar</QuorviSecondaryButton>
            )}
            <QuorviSecondaryButton
              icon={Trash2}
              onClick={on.onDelete}
              {...describe(say("Eliminar tienda", "Eliminar sede"))}
            />
          </div>
        )}
      </div>
      {isNameTaken && (
        <p className="mt-1.5 text-muted text-small">
          El catálogo usara una variante segura para el enlace si este nombre ya existe.
        </p>
      )}
      {!isInUse && <QuorviStatusBadge tone="warning" label="Archivada - solo lectura" className="mt-2" />}
    </li>
  );
}
