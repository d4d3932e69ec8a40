import { type ComponentType, useEffect, useState } from "react";
import { type DistributionPolicy, resolveDistributionPolicy } from "../native/distributionPolicy";

interface DistributionPolicyLoaderProps {
  Page: ComponentType<{ distributionPolicy: DistributionPolicy }>;
  initialDistributionPolicy: DistributionPolicy;
}

/** Draws the page with what is known at once, and again when the Android shell has confirmed it. */
export function DistributionPolicyLoader({ Page, initialDistributionPolicy }: DistributionPolicyLoaderProps) {
  const [policy, setPolicy] = useState(initialDistributionPolicy);
  useEffect(() => {
    let isMounted = true;
    const timer = setTimeout(async () => {
      const confirmed = await resolveDistributionPolicy({ preferInjected: true });
      if (isMounted) setPolicy(confirmed);
    }, 0);
    return () => {
      isMounted = false;
      clearTimeout(timer);
    };
  }, []);
  return <Page distributionPolicy={policy} />;
}
