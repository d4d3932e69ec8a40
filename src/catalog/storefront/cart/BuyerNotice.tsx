import { type ComponentProps, useEffect, useState } from "react";
import type { TopBanner } from "../../../ui/feedback/TopBanner";

let Banner: typeof TopBanner | undefined;

/** Loads the code of the notices while there is a network, because a later notice may have to say that it is gone. */
export async function loadNoticeAhead(): Promise<void> {
  Banner ??= (await import("../../../ui/feedback/TopBanner")).TopBanner;
}

/**
 * Shows buyers the notices about their order. If the code can't be loaded the order continues without, and the next
 * notice tries again.
 */
export function BuyerNotice(props: ComponentProps<typeof TopBanner>) {
  const [isReady, setIsReady] = useState(Banner !== undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each notice is another attempt
  useEffect(() => {
    if (isReady) return;
    loadNoticeAhead().then(
      () => setIsReady(true),
      () => {},
    );
  }, [isReady, props.notification]);
  return isReady && Banner && <Banner {...props} />;
}
