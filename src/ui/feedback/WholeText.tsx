/** The average width of a digit, point or blank, as a share of the letters' height. */
const CHARACTER_WIDTH = 0.63;

interface WholeTextProps {
  text: string;
  /** Less weighty, and part of the same line. */
  unit?: string;
}

/**
 * Half a number would be another one: what is too long for its place is written smaller, in a line as high as any. Its
 * place is an `@container`. For long lists, where `ResponsiveNumber` would measure every row.
 */
export function WholeText({ text, unit = "" }: WholeTextProps) {
  const fittingSize = `${100 / CHARACTER_WIDTH / (text.length + unit.length)}cqi`;
  return (
    <span className="whitespace-nowrap leading-none" style={{ fontSize: `min(1em, ${fittingSize})` }}>
      {text}
      {unit && <span className="font-normal text-muted">{unit}</span>}
    </span>
  );
}
