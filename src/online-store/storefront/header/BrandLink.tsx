import { useState } from "react";
import type { StorefrontHeaderProps } from "../storefrontProps";

interface BrandLinkProps extends Pick<StorefrontHeaderProps, "brand" | "homeHref" | "presentation"> {
  className?: string;
  /** The classes of the box around the logo. */
  frame?: string;
  /** True when a store without a logo shows its first letter instead. */
  hasInitial?: boolean;
  name?: string;
  caption?: string;
}

/** Shows the store's logo and name, and links to the first page. */
export function BrandLink({ brand, homeHref, presentation, className = "", ...look }: BrandLinkProps) {
  const { frame = "size-10", hasInitial = false, name = "", caption } = look;
  const [failed, setFailed] = useState("");
  const hasLogo = brand.logoUrl !== "" && brand.logoUrl !== failed;
  const showsInitial = hasInitial && !hasLogo && presentation?.logoVisible !== false;
  return (
    <a href={homeHref || "#premium-store-top"} className={`flex min-h-11 min-w-0 items-center gap-2.5 ${className}`}>
      {hasLogo && (
        <img
          src={brand.logoUrl}
          alt=""
          loading="eager"
          decoding="async"
          onError={() => setFailed(brand.logoUrl)}
          className={`shrink-0 object-contain ${frame}`}
        />
      )}
      {showsInitial && (
        <span
          aria-hidden
          className={`grid shrink-0 place-items-center font-bold text-title uppercase max-sm:hidden ${frame}`}
        >
          {[...brand.name][0]}
        </span>
      )}
      <span className="flex min-w-0 flex-col">
        <span className={`truncate ${name}`}>{brand.name}</span>
        {caption && <span className="truncate text-caption opacity-70 max-sm:hidden">{caption}</span>}
      </span>
    </a>
  );
}
