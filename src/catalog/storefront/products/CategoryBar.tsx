/*
 * Draws a heading beside one button whose text and effect the parent supplies. A long name wraps
 * to two lines and is then cut, while the button keeps its width because of `shrink-0`.
 */
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { storefrontAccentButtonStyle } from "../merchandising/accentButtonStyle";

interface CategoryBarProps {
  name: string;
  action: string;
  onAction: () => void;
}

/** Names the category of the products below, and leads to others. */
export function CategoryBar({ name, action, onAction }: CategoryBarProps) {
  return (
    <div className="flex items-center justify-between gap-3">
      <h2 className="line-clamp-2 min-w-0 font-semibold text-input sm:text-title">{name}</h2>
      <QuorviPrimaryButton onClick={onAction} style={storefrontAccentButtonStyle} className="shrink-0 max-sm:px-3!">
        {action}
      </QuorviPrimaryButton>
    </div>
  );
}
