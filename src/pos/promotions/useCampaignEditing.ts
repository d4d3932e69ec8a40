import { useState } from "react";
import { layChanges } from "../../store-settings/layChanges";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { buildCampaign } from "./buildCampaign";
import { type CampaignProducts, listDearerCampaignSizes } from "./campaignProducts";
import { normalizePromotionOffersTitle, type PromotionCampaign } from "./promotionCampaigns";
import {
  type CampaignDraft,
  createBlankPromotionCampaign,
  createPromotionCampaignId,
  keepPromotionDraft,
  openPromotionCampaign,
  readPromotionDraft,
  removePromotionDraft,
} from "./promotionDraft";
import { askAboutSizes } from "./sizesQuestion";

type Campaigns = readonly PromotionCampaign[];

/** A change that waits until somebody has said whether the catalog follows. */
interface PendingChange {
  /** Makes the new list from the present one, which others may have changed. */
  change: (campaigns: Campaigns) => PromotionCampaign[];
  /** True if the change comes from the form. */
  isFromForm: boolean;
}

/**
 *   list ──create, open──> form ──submit──> question ──answer──> saved: list
 *     └──toggle, remove, saveTitle────────────┘  └──close, failed──> where it came from
 */
export function useCampaignEditing(products: CampaignProducts) {
  const { shell } = usePosStores();
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const { title, hasNewTitle, setTitle } = useOffersTitle();
  const [draft, setDraft] = useState<CampaignDraft | null>(null);
  /** The known campaign that is being changed, as it was then. */
  const [opened, setOpened] = useState<PromotionCampaign>();
  /** The id of the campaign that is being created. It stays the same when saving takes several attempts. */
  const [newId, setNewId] = useState("");
  const [fault, setFault] = useState("");
  const [pending, setPending] = useState<PendingChange | null>(null);

  const edit = (opened: CampaignDraft | null) => {
    setFault("");
    setDraft(opened);
  };
  const changeList = (change: PendingChange["change"]) => setPending({ change, isFromForm: false });

  return {
    draft,
    fault,
    title,
    hasNewTitle,
    setTitle,
    isAsking: pending !== null,
    create() {
      setOpened(undefined);
      setNewId(createPromotionCampaignId());
      edit(readPromotionDraft(storeId, products) ?? createBlankPromotionCampaign());
    },
    open(campaign: PromotionCampaign) {
      setOpened(campaign);
      edit(openPromotionCampaign(campaign, products));
    },
    write(changed: CampaignDraft) {
      setDraft(changed);
      keepPromotionDraft(storeId, changed);
    },
    /** A new campaign is still there the next time. */
    closeForm: () => edit(null),
    submit() {
      if (!draft) return;
      const campaigns = shell.getState().settings.promotionCampaigns;
      const { campaign, fault } = buildCampaign(draft, { products, campaigns, newId });
      setFault(fault ?? "");
      if (fault) return;
      const save = () => setPending({ change: (current) => putCampaign(current, campaign, opened), isFromForm: true });
      const dearerSizes = listDearerCampaignSizes(draft.productPrices, products);
      if (dearerSizes.length === 0) save();
      else shell.getState().actions.setConfirmDialog({ ...askAboutSizes(dearerSizes), action: save });
    },
    toggle({ id, status }: PromotionCampaign) {
      const wanted = status === "active" ? "paused" : "active";
      changeList((current) => setCampaignStatus(current, id, wanted));
    },
    remove: ({ id }: PromotionCampaign) => changeList((current) => current.filter((campaign) => campaign.id !== id)),
    saveTitle: () => changeList((current) => [...current]),
    dropChange: () => setPending(null),
    async answer(publishCatalog: boolean) {
      if (!pending) return;
      const { settings, actions } = shell.getState();
      const options = { publishCatalog, offersTitle: normalizePromotionOffersTitle(title) };
      try {
        await actions.onPromotionCampaignsChange(pending.change(settings.promotionCampaigns), options);
        if (pending.isFromForm) removePromotionDraft(storeId);
        if (pending.isFromForm) setDraft(null);
        setFault("");
      } catch (error) {
        setFault(describeFailure(error));
      }
      setPending(null);
    },
  };
}

/** The typed title of the offers, until the store has another. */
function useOffersTitle() {
  const stored = usePosShell(({ settings }) => settings.promotionOffersTitle);
  const [field, setField] = useState({ stored, title: stored });
  if (field.stored !== stored) setField({ stored, title: stored });
  return {
    title: field.title,
    hasNewTitle: normalizePromotionOffersTitle(field.title) !== stored,
    setTitle: (title: string) => setField({ stored, title }),
  };
}

/**
 * Puts a changed campaign into the list. Changes by others since it was opened stay: one that they paused doesn't start
 * again.
 */
function putCampaign(campaigns: Campaigns, campaign: PromotionCampaign, opened?: PromotionCampaign) {
  const isKnown = campaigns.some(({ id }) => id === campaign.id);
  if (!isKnown) return [...campaigns, campaign];
  return campaigns.map((known) => (known.id === campaign.id ? layChanges(campaign, opened ?? known, known) : known));
}

function setCampaignStatus(campaigns: Campaigns, id: string, status: PromotionCampaign["status"]) {
  const updatedAt = new Date().toISOString();
  return campaigns.map((campaign) => (campaign.id === id ? { ...campaign, status, updatedAt } : campaign));
}

/** The cloud's own words are English, and for programs. */
function describeFailure(error: unknown): string {
  const isFromCloud = error instanceof Error && "code" in error;
  const message = error instanceof Error && !isFromCloud ? error.message : "";
  return message || "No se pudieron guardar los cambios de la campaña.";
}
