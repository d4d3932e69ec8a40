import { useBetweenPresses } from "../../ui/gestures/useBetweenPresses";
import { useStrandedChanges } from "../sync/useStrandedChanges";
import { HidableStrip } from "./Strip";

/** Money that was taken on this device, and that the store will only know of once the device is back in it. */
export function StrandedChangesStrip({ isStoreOpen }: { isStoreOpen: boolean }) {
  const text = useBetweenPresses(useStrandedChanges(isStoreOpen));
  return text && <HidableStrip key={text} text={text} />;
}
