/*
 * Draws a product's photo, or a package icon in the same frame when the address is empty, so both
 * take the same classes.
 */
import { Package } from "lucide-react";

export function ItemPhoto({ address, className }: { address: string; className: string }) {
  const frame = `shrink-0 rounded-control border border-line bg-surface-2 ${className}`;
  if (address) return <img src={address} alt="" className={`object-cover ${frame}`} />;
  return (
    <span className={`grid place-items-center text-muted ${frame}`}>
      <Package size={21} strokeWidth={1.7} aria-hidden />
    </span>
  );
}
