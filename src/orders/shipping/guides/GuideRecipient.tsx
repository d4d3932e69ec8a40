import { useStore } from "zustand";
import { useShallow } from "zustand/react/shallow";
import { RecipientCheck } from "../../../shipping/guides/RecipientCheck";
import type { ShippingDesk } from "../shippingDesk";
import { type PreparedGuide, readGuideRecipient, readSoldTo } from "./guideDestination";

interface GuideRecipientProps {
  desk: ShippingDesk;
  guide: PreparedGuide;
  title?: string;
  isInList?: boolean;
}

/** Shows where a parcel will go, also after its customer is corrected while the question stands. */
export function GuideRecipient({ desk, guide, ...look }: GuideRecipientProps) {
  const label = useStore(
    desk.shell,
    useShallow(() => readGuideRecipient(desk, guide)),
  );
  const sold = useStore(
    desk.shell,
    useShallow(() => readSoldTo(desk, guide.order)),
  );
  return <RecipientCheck {...look} label={label} sold={sold} />;
}
