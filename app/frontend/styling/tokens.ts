import type { BreakpointQuery } from './breakpoints';
import type { defaultTheme } from './defaults';
import type { appCSSVariables, appStyleConfig } from './theme';

type AppTheme = typeof appStyleConfig.theme;

/** The token names of a family: the app's and the defaults beneath them. */
type Name<Family extends keyof AppTheme> =
  keyof AppTheme[Family] | (Family extends keyof typeof defaultTheme ? keyof (typeof defaultTheme)[Family] : never);

export type ScreenName = Name<'screens'>;
export type ColorName = keyof typeof appCSSVariables.light | Name<'colors'>;
export type ColorScheme = 'light' | 'dark';

type Values<Family extends keyof AppTheme, Value> = Readonly<Record<Name<Family>, Value>>;
type WeightText = (typeof defaultTheme.fontWeight)[keyof typeof defaultTheme.fontWeight];

/** Colours of the current scheme; a suffix picks another scheme or an opacity ("primary/dark", "primary/50"). */
export type ColorAccessor = Readonly<Record<ColorName | `${ColorName}/${string}`, string>>;

export interface Insets {
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
}

export interface WindowMetrics {
  readonly width: number;
  readonly height: number;
  readonly scale: number;
  readonly fontScale: number;
}

/** What every style function receives. Never changed in place: each change makes a new record. */
export interface TokenStore {
  readonly theme: {
    /** Lengths in dp. */
    readonly spacing: Values<'spacing', number>;
    readonly fontSize: Values<'fontSize', number>;
    readonly borderRadius: Values<'borderRadius', number>;
    readonly borderWidth: Values<'borderWidth', number>;
    readonly fontWeight: Values<'fontWeight', WeightText>;
    readonly opacity: Values<'opacity', number>;
    /** Values for `boxShadow`. */
    readonly shadows: Values<'shadows', string>;
    readonly colors: Readonly<Record<ColorName, string>>;
  };
  readonly colors: ColorAccessor;
  readonly dark: boolean;
  readonly colorScheme: ColorScheme;
  /** Size classes of the live window. */
  readonly breakpoint: BreakpointQuery<ScreenName>;
  readonly screen: WindowMetrics;
  /** The window once it has come to rest. */
  readonly settled: { readonly width: number; readonly height: number };
  readonly orientation: { readonly landscape: boolean; readonly portrait: boolean };
  readonly insets: Insets;
  readonly reducedMotion: boolean;
  readonly fontScale: number;
  readonly width: number;
  readonly height: number;
  /** The rem base in dp. */
  readonly inlineRem: number;
  vw(percent: number): number;
  vh(percent: number): number;
  rem(amount: number): number;
  calc(expression: string): number;
  alpha(color: string, amount: number): string;
}

/** A theme: any family may be missing, the defaults stand beneath. */
export interface ThemeSpec {
  readonly spacing?: Readonly<Record<string, number>>;
  readonly fontSize?: Readonly<Record<string, number>>;
  readonly borderRadius?: Readonly<Record<string, number>>;
  readonly borderWidth?: Readonly<Record<string, number>>;
  readonly fontWeight?: Readonly<Record<string, string>>;
  readonly opacity?: Readonly<Record<string, number>>;
  readonly screens?: Readonly<Record<string, number>>;
  readonly shadows?: Readonly<Record<string, string>>;
  readonly colors?: Readonly<Record<string, string>>;
}

export interface StyleConfig {
  /** "manual" follows the appearance that the app chose, once it chose one; "system" always follows the system. */
  readonly darkMode?: 'manual' | 'system';
  readonly theme?: ThemeSpec;
}

export interface CSSVariableSet {
  readonly light: Readonly<Record<string, string>>;
  readonly dark: Readonly<Record<string, string>>;
  readonly inlineRem?: number;
}
