import { useEffect, useState } from "react";
import { isHiddenCode, openHiddenCode } from "../../../pos/promotions/hiddenCodes";
import type { PromotionCampaign } from "../../../pos/promotions/promotionCampaigns";

interface CampaignsForCode {
  campaigns: readonly PromotionCampaign[];
  code: string;
}

/**
 * Returns the campaigns with which the cart is priced for a typed code. To find the one that hides it takes a moment.
 * Until then the code is empty, as if the buyer hadn't typed it yet.
 */
export function useTypedCode(campaigns: readonly PromotionCampaign[], typedCode: string): CampaignsForCode {
  const [opened, setOpened] = useState<CampaignsForCode>({ campaigns, code: "" });
  const isHidden = typedCode !== "" && campaigns.some(({ code }) => isHiddenCode(code));
  useEffect(() => {
    if (!isHidden) return;
    let isWanted = true;
    openHiddenCode(campaigns, typedCode)
      .catch((error: unknown) => {
        console.error("This browser can't check discount codes:", error);
        return campaigns;
      })
      .then((found) => {
        if (isWanted) setOpened({ campaigns: found, code: typedCode });
      });
    return () => {
      isWanted = false;
    };
  }, [campaigns, typedCode, isHidden]);
  if (!isHidden) return { campaigns, code: typedCode };
  return opened.code === typedCode ? opened : { campaigns, code: "" };
}
