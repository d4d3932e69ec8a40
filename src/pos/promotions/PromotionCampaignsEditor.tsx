/*
 * Shows the store's campaigns in a modal and passes each change on to `useCampaignEditing`.
 * Settings and active inventory come from the POS shell; the product map and the category options
 * are derived from that inventory here, then shared by the cards and the form. The hook's state
 * decides what is open: a draft opens the form, and `isAsking` opens the question about the
 * catalog. A fault appears in the list only while there is no draft, because the form shows it
 * otherwise.
 */
import { Plus } from "lucide-react";
import { useEffect, useMemo } from "react";
import { prepareProductSearch } from "../../goods/model/productListing";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosShell } from "../state/PosSaleProvider";
import { CampaignCard } from "./CampaignCard";
import { CatalogQuestion } from "./CatalogQuestion";
import { indexCampaignProducts, listInventoryCategoryOptions } from "./campaignProducts";
import { PromotionCampaignForm } from "./PromotionCampaignForm";
import { MAX_CAMPAIGNS } from "./promotionCampaigns";
import { useCampaignEditing } from "./useCampaignEditing";

/** The store's campaigns, to make, change, pause and delete. */
export default function PromotionCampaignsEditor({ onClose }: { onClose: () => void }) {
  const campaigns = usePosShell(({ settings }) => settings.promotionCampaigns);
  const inventory = usePosShell(({ data }) => data.activeInventory);
  // Keyed by normalized id and limited to regular products, so a campaign's product ids can be
  // looked up without searching the inventory. The memo also keeps the map's identity steady, on
  // which the categories below depend.
  const products = useMemo(() => indexCampaignProducts(inventory), [inventory]);
  // Built from the map and not from the raw inventory, so items that campaigns can't be about add
  // no category. Spellings that give the same slug become one option, under the first name found.
  const categories = useMemo(() => listInventoryCategoryOptions(products), [products]);
  // Prepared now, so that it is ready when somebody searches among thousands of products.
  useEffect(() => prepareProductSearch(inventory), [inventory]);
  // Editing gets the same map as the cards and the form, so a product that is missing from one is
  // missing from all of them.
  const editing = useCampaignEditing(products);
  const { draft, fault } = editing;
  return (
    <QuorviModal isOpen onClose={onClose} title="Campañas y descuentos" maxWidth="sm:max-w-xl" mobileFull>
      <div className="flex flex-col gap-4">
        <CampaignsHeader count={campaigns.length} onCreate={editing.create} />
        <OffersTitle {...editing} />
        {fault && !draft && (
          <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
            {fault}
          </p>
        )}
        {campaigns.length === 0 && (
          <EmptyPlace
            title="Aún no hay campañas"
            text="Crea un descuento por porcentaje o precio para el catálogo."
            action={{ label: "Crear campaña", open: editing.create }}
          />
        )}
        <ul className="flex flex-col gap-3">
          {campaigns.map((campaign) => (
            <CampaignCard
              key={campaign.id}
              campaign={campaign}
              products={products}
              categories={categories}
              onEdit={() => editing.open(campaign)}
              onToggle={() => editing.toggle(campaign)}
              onDelete={() => editing.remove(campaign)}
            />
          ))}
        </ul>
      </div>
      {draft && (
        <PromotionCampaignForm
          draft={draft}
          onChange={editing.write}
          products={products}
          categories={categories}
          fault={fault}
          onSave={editing.submit}
          onClose={editing.closeForm}
        />
      )}
      {editing.isAsking && <CatalogQuestion onAnswer={editing.answer} onClose={editing.dropChange} />}
    </QuorviModal>
  );
}

/**
 * The button stops at the maximum, and `>=` also covers a store that already has more. This only
 * prevents the start of a new campaign: `buildCampaign` looks for a free place again on saving,
 * since the count can change while the form is open.
 */
function CampaignsHeader({ count, onCreate }: { count: number; onCreate: () => void }) {
  return (
    <div className="flex items-center gap-3">
      <div className="min-w-0 flex-1">
        <p className="font-semibold tabular-nums">
          {count} de {MAX_CAMPAIGNS} campañas
        </p>
        <p className="text-muted text-small">Se aplica una sola por compra: Quorvi elige el mejor descuento válido.</p>
      </div>
      <QuorviPrimaryButton
        icon={Plus}
        aria-label="Crear campaña"
        disabled={count >= MAX_CAMPAIGNS}
        onClick={onCreate}
        className="size-11 shrink-0 rounded-full px-0"
      />
    </div>
  );
}

/**
 * The title has its own save button, apart from the campaigns' form. Its props are picked from the
 * hook's return type, so renaming one of them there breaks the types here. The editor spreads the
 * whole editing object into it, and only these four are used.
 */
function OffersTitle({
  title,
  hasNewTitle,
  setTitle,
  saveTitle,
}: Pick<ReturnType<typeof useCampaignEditing>, "title" | "hasNewTitle" | "setTitle" | "saveTitle">) {
  return (
    <div className="flex flex-col gap-2 rounded-card border border-line p-3">
      <QuorviTextField
        label="Título de ofertas en el catálogo"
        hint="Se muestra encima de los productos que tengan un descuento activo."
        placeholder="Ofertas del día"
        maxLength={60}
        value={title}
        onChange={({ target }) => setTitle(target.value)}
      />
      <QuorviSecondaryButton disabled={!hasNewTitle} onClick={saveTitle} className="self-start">
        Guardar título
      </QuorviSecondaryButton>
    </div>
  );
}
