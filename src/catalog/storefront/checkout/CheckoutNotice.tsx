import { useStore } from "zustand";
import type { Checkout } from "./checkoutState";

/** Shows what has changed about the order without an action of the buyer. */
export function CheckoutNotice({ checkout }: { checkout: Checkout }) {
  const notice = useStore(checkout.store, (state) => state.notice);
  if (!notice) return null;
  return (
    <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
      {notice}
    </p>
  );
}
