import { useIsCompactDesktop } from "../useIsWideScreen";
import { BackButton } from "./BackButton";

interface CompactDesktopBackButtonProps {
  label: string;
  onClick?: () => void;
  className?: string;
}

/** A way back for narrow windows on a computer. Phones have their own, and wide windows have a menu. */
export function CompactDesktopBackButton({ onClick, ...button }: CompactDesktopBackButtonProps) {
  const isCompactDesktop = useIsCompactDesktop();
  return onClick && isCompactDesktop ? (
    <BackButton {...button} data-quorvi-compact-desktop-back="true" onClick={onClick} />
  ) : null;
}
