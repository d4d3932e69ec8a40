import { useMemo, useState } from "react";
import { useGuideInPreparation } from "../../shipping/guideImages/guideShareTasks";
import type { ShippingStore } from "../../shipping/quotes/askCarriers";
import type { RunningOrderTasks } from "../card/orderActions";
import { createOrderTasks } from "../flow/orderTasks";

/**
 * The tasks that run for the page's orders. Turning a guide into a picture goes on when somebody leaves the page and
 * comes back.
 */
export function useOrderTasks(store: ShippingStore | undefined) {
  const [own, setOwn] = useState<RunningOrderTasks>({});
  const [tasks] = useState(() => createOrderTasks(setOwn));
  const guideImage = useGuideInPreparation(store);
  const running = useMemo(() => ({ ...own, guideImage }), [own, guideImage]);
  return { tasks, running };
}
