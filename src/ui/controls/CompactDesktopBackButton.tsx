import { useIsCompactDesktop } from "../useIsWideScreen";
import { BackButton } from "./BackButton";

interface CompactDesktopBackButtonProps {
  label: string;
  onClick?: () => void;
  className?: string;
}

/** For a narrow window on a computer: phones have a way back of their own, and wide windows a menu. */
export function CompactDesktopBackButton({ onClick, ...button }: CompactDesktopBackButtonProps) {
  const isCompactDesktop = useIsCompactDesktop();
  return onClick && isCompactDesktop ? (
    <BackButton {...button} data-quorvi-compact-desktop-back="true" onClick={onClick} />
  ) : null;
}
