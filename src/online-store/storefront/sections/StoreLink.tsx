import { type ComponentProps, use } from "react";
import { StoreLook } from "../storeLook";
import { describeButton } from "./grounds";

interface StoreLinkProps extends ComponentProps<"a"> {
  isMain?: boolean;
  /** The colour behind the link, when it isn't that of the page. */
  ground?: string;
  /** True for a link to another site, which opens in a new tab. */
  isElsewhere?: boolean;
}

export const BUTTON_SHAPE =
  "inline-flex min-h-12 max-w-full items-center justify-center gap-2 px-6 py-2.5 text-center font-semibold text-input";

/** A link that looks like the store's buttons. */
export function StoreLink({ isMain, ground, isElsewhere, className = "", ...link }: StoreLinkProps) {
  const look = describeButton(use(StoreLook), { isMain, ground });
  return (
    <a
      {...link}
      {...(isElsewhere && ELSEWHERE)}
      className={`${BUTTON_SHAPE} ${look.className} ${className}`}
      style={look.style}
    />
  );
}

export const ELSEWHERE = { target: "_blank", rel: "noreferrer" };
