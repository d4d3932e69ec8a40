/*
 * Opens the builder on the design in the settings form and decides what happens when the owner
 * saves. A save passes two checks: whether another design was saved since the opening, and whether
 * the store's record still fits. Each check can end in a question whose confirmation calls the
 * save again with the first check skipped. A design that passes goes into the form through the
 * change callback, and the designer closes. The catalog in the builder is built in slices from the
 * store as it was at the opening.
 */
import { useEffect, useState } from "react";
import { getOnlineStoreUrl, getStoreSubdomainUrl } from "../../catalog/buyerLinks";
import { buildSnapshotInSlices } from "../../catalog/snapshot/buildSnapshot";
import { type StorefrontCatalog, toStorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { hasPublicCatalog } from "../../core/rules/storeStatus";
import { workInSlices } from "../../core/runtime/slices";
import { getPremiumBuilderHistoryKey, keepDesign } from "../../online-store/builder/drafts/keptDesigns";
import { createPremiumRestorePoint } from "../../online-store/builder/drafts/restorePoints";
import PremiumStoreBuilder from "../../online-store/builder/PremiumStoreBuilder";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";
import type { SettingsSectionProps, StoreGoods } from "../../store-settings/settingsSection";
import type { StoreSettingsForm } from "../settings/storeSettingsForm";
import { DesignerLoading } from "./DesignerOverlay";
import { findOtherDesign, readComingStore, readDesign, slimDesign, takeDesign } from "./takeDesign";

interface StoreDesignerProps
  extends Pick<SettingsSectionProps<StoreSettingsForm>, "change" | "showNotification" | "setConfirmDialog"> {
  store: StoreRecord;
  /**
   * The settings as typed so far. The design is read from here and goes back here, so it isn't
   * stored until the form is saved.
   */
  form: StoreSettingsForm;
  goods: StoreGoods;
  onClose: () => void;
  onOpenSupport: () => void;
}

/**
 * Connects the designer of the online store with the settings. The finished design goes into their form and is saved
 * with it.
 */
export default function StoreDesigner(props: StoreDesignerProps) {
  const { store, form, goods, change, showNotification, setConfirmDialog, onClose } = props;
  // Read once, at the first render. This design is the baseline that shows whether somebody else
  // saved meanwhile, and the unchanging store object keeps the catalog from being built again when
  // the form changes.
  const [opened] = useState(() => {
    const comingStore = readComingStore(form, store);
    const premiumStoreConfig = readDesign(comingStore);
    return { premiumStoreConfig, store: { ...comingStore, premiumStoreConfig } };
  });
  const catalog = useComingCatalog(opened.store, goods);

  // Returns true only when the design was taken and the designer closes. While a question is open
  // the answer is false, even if the owner confirms it later.
  const save = (design: PremiumStoreConfig, isReplacing = false): boolean => {
    const other = isReplacing
      ? undefined
      : findOtherDesign(design, opened.premiumStoreConfig, readComingStore(form, store));
    if (other) {
      setConfirmDialog({
        title: "Alguien guardó otro diseño",
        msg: "Desde que abriste el diseñador se guardó otro diseño de la tienda web, en otra ventana o en otro equipo. Si guardas el tuyo, toma su lugar. El otro queda en el historial de este dispositivo.",
        confirmText: "Guardar el mío",
        // The second call skips the comparison. Otherwise it would find the same other design and
        // ask again.
        action: () => {
          keepOtherDesign(other, store);
          save(design, true);
        },
      });
      return false;
    }
    const { changes, excessPercent } = takeDesign(design, form, store);
    if (excessPercent === 0) {
      change(changes);
      // An unchanged design gives no changes, so the designer closes without asking the owner to
      // save the settings.
      if (changes.premiumStoreConfig) showNotification("Diseño listo. Falta guardar los cambios de la tienda.");
      onClose();
      return true;
    }
    const excess = `El diseño ocupa un ${excessPercent} % más de lo que cabe en la tienda.`;
    const slim = slimDesign(design);
    // Deleting sections is offered only when there are some to delete and the rest then fits.
    // Otherwise the owner has to shorten the design, and the designer stays open.
    if (slim.removedCount === 0 || takeDesign(slim.design, form, store).excessPercent > 0) {
      const advice = "Acorta textos o quita elementos, secciones guardadas o componentes, y guarda de nuevo.";
      showNotification(`${excess} ${advice}`, "error");
      return false;
    }
    setConfirmDialog({
      title: "El diseño no cabe en la tienda",
      msg: `${excess} Cabe si se borran las secciones que ya no están en ninguna página (${slim.removedCount}). En el historial de este dispositivo queda el diseño completo.`,
      confirmText: "Borrarlas y guardar",
      // The comparison was already passed or answered before this question, so it isn't repeated.
      // The size is checked again.
      action: () => save(slim.design, true),
    });
    return false;
  };

  if (!catalog) return <DesignerLoading />;
  const publicUrl = getStoreSubdomainUrl(store) || getOnlineStoreUrl(store, getAccountDataOwner());
  return (
    <PremiumStoreBuilder
      catalog={catalog}
      store={opened.store}
      premiumStoreConfig={opened.premiumStoreConfig}
      previewUrl={hasPublicCatalog(store) ? publicUrl : ""}
      onSave={save}
      onClose={onClose}
      onOpenQuorviMenu={onClose}
      onOpenSupport={props.onOpenSupport}
    />
  );
}

function keepOtherDesign(design: PremiumStoreConfig, store: StoreRecord): void {
  // The point carries the time of the other design's own draft, or undefined when it has no
  // builder.
  const createdAt = design.builder?.publish.draftUpdatedAt;
  const point = createPremiumRestorePoint(design, store, { label: "Guardado en otro lugar", createdAt });
  // Nobody waits for this. If it fails, a warning is logged and the owner's save goes on.
  keepDesign(getPremiumBuilderHistoryKey({ storeId: store.id }), point).catch((error) =>
    console.warn("The other design isn't kept on this device:", error),
  );
}

/**
 * Returns the catalog as buyers would see it if the store were saved and published now. With thousands of products this
 * takes a moment.
 */
function useComingCatalog(store: StoreRecord, { products, sales }: StoreGoods): StorefrontCatalog | undefined {
  const [catalog, setCatalog] = useState<StorefrontCatalog>();
  // Kept in state so that later changes of products or sales don't start another build. The update
  // during rendering below can happen only once, because the kept list isn't empty afterwards.
  const [records, setRecords] = useState({ inventoryItems: products, sales });
  // On a new device the products may arrive later. Changes after that don't matter for the designer.
  if (records.inventoryItems.length === 0 && products.length > 0) setRecords({ inventoryItems: products, sales });
  useEffect(() => {
    // These flags are set whatever the store says, so the catalog is built as for a published
    // store even when it isn't one yet.
    const premiumStoreConfig = {
      ...(store.premiumStoreConfig as object),
      enabled: true,
      published: true,
      noindex: false,
    };
    const input = { ...records, uid: getAccountDataOwner(), store: { ...store, premiumStoreConfig } };
    // React takes the returned value as the effect's cleanup, which runs before the next build and
    // at unmount.
    return workInSlices(buildSnapshotInSlices(input), (snapshot) => setCatalog(toStorefrontCatalog(snapshot)));
  }, [store, records]);
  return catalog;
}
