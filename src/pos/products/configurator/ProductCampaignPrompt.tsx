import { useState } from "react";
import { CampaignPricePrompt } from "../../cart/CampaignPricePrompt";
import type { CampaignQuestion } from "../../cart/cartOutcome";
import { useCartActions } from "../../cart/useCartActions";

const KEY = "product";

/** Whether the product that is being added has a campaign's price. Closed without an answer, it isn't added. */
export function ProductCampaignPrompt({ prompt }: { prompt: CampaignQuestion }) {
  const { answerCampaignPrice, closePrompt } = useCartActions();
  const { productName, options } = prompt;
  const [campaignId, setCampaignId] = useState(prompt.decision);
  return (
    <CampaignPricePrompt
      choices={[{ selectionKey: KEY, productName, quantity: 1, options }]}
      decisions={{ [KEY]: campaignId }}
      onSelect={(_key, decision) => setCampaignId(decision)}
      onConfirm={(applies) => answerCampaignPrice(applies ? campaignId : "skip")}
      onClose={closePrompt}
    />
  );
}
