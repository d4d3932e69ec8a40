/**
 * Shows one error text as an alert, which screen readers announce when it appears.
 */
export const OrderFault = ({ text }: { text: string }) => (
  <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad text-small">
    {text}
  </p>
);
