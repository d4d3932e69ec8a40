import type { CSSProperties } from "react";
import { getSocialNetworkLabel } from "../storeContacts";
import { SocialNetworkIcon } from "./merchandising/SocialNetworkIcon";
import type { SocialLink } from "./storefrontProps";

interface SocialLinksProps {
  links: readonly SocialLink[];
  /** The colours of each link. */
  style?: CSSProperties;
}

/** Links to the store's pages in social networks. Each opens in a new window. */
export function SocialLinks({ links, style }: SocialLinksProps) {
  return links.map(({ network, url }) => {
    const label = getSocialNetworkLabel(network);
    return (
      <a
        key={`${network} ${url}`}
        href={url}
        target="_blank"
        rel="noopener noreferrer"
        title={label}
        aria-label={label}
        style={style}
        className="grid size-11 shrink-0 place-items-center rounded-full hover:bg-surface-2"
      >
        <SocialNetworkIcon network={network} />
      </a>
    );
  });
}
