/*
 * Holds what the drawn screens share: one style sheet and the small components that use its
 * classes. The components set few styles of their own, so a page that shows them must also contain
 * SCREEN_STYLE. Screen is the outer frame, and the header, body and footer a screen passes in are
 * stacked below its status line. Nothing here has state or reacts to input; which tab or chip
 * looks chosen follows from the props and the order of names.
 */
import {
  BatteryFull,
  ClipboardList,
  Ellipsis,
  type LucideIcon,
  Package,
  ShoppingCart,
  SignalHigh,
  Wallet,
  Wifi,
} from "lucide-react";
import type { ReactNode } from "react";

/** The application's look, for pictures of it: the same colours, sizes and parts as its own style. */
export const SCREEN_STYLE = `
  * { box-sizing: border-box; margin: 0; padding: 0; list-style: none; }
  body { font: 14px/20px Inter, system-ui, sans-serif; color: #111827; background: #f9fafb; font-variant-numeric: tabular-nums; }
  .screen { height: 100vh; display: flex; flex-direction: column; }
  .head { background: #fff; border-bottom: 1px solid #e5e7eb; padding: 8px 16px 12px; }
  .status { display: flex; gap: 5px; align-items: center; padding: 10px 18px 4px; background: #fff; font-size: 13px; line-height: 18px; font-weight: 600; }
  .head h1 { font-size: 20px; line-height: 28px; }
  .row { display: flex; align-items: center; gap: 10px; }
  .between { justify-content: space-between; }
  .grow { flex: 1; min-width: 0; }
  .muted { color: #6b7280; } .small { font-size: 13px; line-height: 18px; } .strong { font-weight: 600; }
  .good { color: #047857; } .bad { color: #b91c1c; }
  .button { display: flex; align-items: center; gap: 6px; height: 40px; padding: 0 14px; border-radius: 8px; font-weight: 600; border: 1px solid #e5e7eb; background: #fff; }
  .main { background: #0f766e; border-color: #0f766e; color: #fff; justify-content: center; }
  .chips { display: flex; gap: 8px; margin-top: 12px; overflow: hidden; }
  .chip { padding: 6px 12px; border: 1px solid #e5e7eb; border-radius: 99px; color: #6b7280; white-space: nowrap; }
  .chip.on { background: #111827; border-color: #111827; color: #fff; }
  .field { display: flex; align-items: center; gap: 8px; height: 42px; padding: 0 12px; border: 1px solid #e5e7eb; border-radius: 8px; color: #6b7280; background: #fff; }
  .body { flex: 1; padding: 12px; overflow: hidden; display: flex; flex-direction: column; gap: 10px; }
  .card { background: #fff; border: 1px solid #e5e7eb; border-radius: 12px; padding: 12px; }
  .pic { display: grid; place-items: center; border-radius: 8px; flex: none; }
  .tag { padding: 2px 8px; border-radius: 6px; font-size: 12px; }
  .line { border-top: 1px solid #e5e7eb; }
  .bar { display: grid; grid-template-columns: repeat(5, 1fr); padding: 8px 0 12px; background: #fff; border-top: 1px solid #e5e7eb; color: #6b7280; font-size: 11px; line-height: 16px; text-align: center; }
  .bar svg { display: block; margin: 0 auto 2px; } .bar .on { color: #111827; font-weight: 600; }
`;

/**
 * The bar's style has five equal columns, so a sixth tab would wrap to a second row unless the
 * style changes too.
 */
const TABS: { name: string; Icon: LucideIcon }[] = [
  { name: "Carrito", Icon: ShoppingCart },
  { name: "Inventario", Icon: Package },
  { name: "Pedidos", Icon: ClipboardList },
  { name: "Finanzas", Icon: Wallet },
  { name: "Más", Icon: Ellipsis },
];

/**
 * The active name must equal a name in TABS letter for letter, accents included; with another one
 * no tab is lit and nothing fails.
 */
export function BottomBar({ active }: { active: string }) {
  return (
    <nav className="bar">
      {TABS.map(({ name, Icon }) => (
        <span key={name} className={name === active ? "on" : ""}>
          <Icon size={20} />
          {name}
        </span>
      ))}
    </nav>
  );
}

/**
 * The first name is drawn as the chosen one, so callers put it in front. Names serve as keys and
 * must differ. Chips never wrap: those beyond the right edge are cut off, as in a row that can be
 * swiped.
 */
export function Chips({ names }: { names: string[] }) {
  return (
    <div className="chips">
      {names.map((name, position) => (
        <span key={name} className={position ? "chip" : "chip on"}>
          {name}
        </span>
      ))}
    </div>
  );
}

/**
 * A product's icon on a coloured square. The icon takes 45 % of the side, so the usual 44 gives
 * 19.8 and the 40 of the import list gives 18.
 */
export function Picture({
  Icon,
  tone,
  size = 44,
}: {
  Icon: LucideIcon;
  /**
   * Background first, then the icon's colour; swapped, both are still valid colours and only the
   * picture shows it.
   */
  tone: [ground: string, ink: string];
  size?: number;
}) {
  const [background, color] = tone;
  return (
    <span className="pic" style={{ width: size, height: size, background, color }}>
      <Icon size={size * 0.45} strokeWidth={1.7} />
    </span>
  );
}

/**
 * Puts the phone's status line above the content, in a column as high as the screen. A child with
 * the body class takes the height left over, which pushes a footer or bottom bar to the lower
 * edge. The clock is fixed at 10:45, so sample events of today should be earlier, as the sale at
 * 10:42 is.
 */
export function Screen({ children }: { children: ReactNode }) {
  return (
    <div className="screen">
      <p className="status">
        <span className="grow">10:45</span>
        <SignalHigh size={15} />
        <Wifi size={15} />
        <BatteryFull size={18} />
      </p>
      {children}
    </div>
  );
}
