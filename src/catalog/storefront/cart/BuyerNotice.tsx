import { type ComponentProps, useEffect, useState } from "react";
import type { TopBanner } from "../../../ui/feedback/TopBanner";

let Banner: typeof TopBanner | undefined;

/** Most buyers' first notice tells of a product in their cart; a later one may have to tell that the network is gone. */
export async function loadNoticeAhead(): Promise<void> {
  Banner ??= (await import("../../../ui/feedback/TopBanner")).TopBanner;
}

/** Tells buyers how their order goes. Without its code the order goes on all the same, and the next notice asks for it again. */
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
