import { useState } from "react";
import { CampaignPricePrompt } from "../../cart/CampaignPricePrompt";
import type { CartPrompt } from "../../cart/cartOutcome";
import { useCartActions } from "../../cart/useCartActions";

const KEY = "product";

/** Whether the product that is being added has a campaign's price. Closed without an answer, it isn't added. */
export function ProductCampaignPrompt({ prompt }: { prompt: Extract<CartPrompt, { kind: "campaign-price" }> }) {
  const { addProduct, closePrompt } = useCartActions();
  const { product, selection, productName, options } = prompt;
  const [campaignId, setCampaignId] = useState(prompt.decision);
  const answer = (applies: boolean) => {
    closePrompt();
    addProduct(product, { ...selection, campaignPriceDecision: applies ? campaignId : "skip" });
  };
  return (
    <CampaignPricePrompt
      choices={[{ selectionKey: KEY, productName, quantity: 1, options }]}
      decisions={{ [KEY]: campaignId }}
      onSelect={(_key, decision) => setCampaignId(decision)}
      onConfirm={answer}
      onClose={closePrompt}
    />
  );
}
