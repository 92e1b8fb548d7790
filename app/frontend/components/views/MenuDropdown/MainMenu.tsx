/*
 * Builds the main menu: actions for the drawing, links to the community pages, and the choice of
 * theme and language. Actions go out through the props, while the theme is written straight to the
 * settings store. The follow lock and the role in a room decide which rows are disabled. The
 * language and its open list live in keyed state of the menu itself, because the rows are
 * unmounted when it closes.
 */
import { __iconData as checkIcon } from 'lucide-react-native/icons/check';
import { __iconData as chevronIcon } from 'lucide-react-native/icons/chevron-right';
import { __iconData as helpIcon } from 'lucide-react-native/icons/circle-question-mark';
import { __iconData as openIcon } from 'lucide-react-native/icons/folder-open';
import { __iconData as inboxIcon } from 'lucide-react-native/icons/inbox';
import { __iconData as languageIcon } from 'lucide-react-native/icons/languages';
import { __iconData as menuIcon } from 'lucide-react-native/icons/menu';
import { __iconData as darkIcon } from 'lucide-react-native/icons/moon';
import { __iconData as renameIcon } from 'lucide-react-native/icons/pencil-line';
import { __iconData as resetIcon } from 'lucide-react-native/icons/rotate-ccw';
import { __iconData as systemIcon } from 'lucide-react-native/icons/smartphone';
import { __iconData as lightIcon } from 'lucide-react-native/icons/sun';
import type { ReactNode } from 'react';
import { Linking, View } from 'react-native';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#/components/ui/DropdownMenu';
import { Icon } from '#/components/ui/Icon';
import { IconButton } from '#/components/ui/IconButton';
import { Tabs, TabsList, TabsTrigger } from '#/components/ui/Tabs';
import { Text } from '#/components/ui/Text';
import { type SettingsState, settingsStore, useSettings } from '#/components/views/SettingsPanel/settingsStore';
import { useVynBoolState, useVynStringState } from '#/native-package';
import { isRoomHost, useCollabStore } from '#/state/collab/collabStore';
import { useUnreadCount } from '#/state/inbox/notifications';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { COMMUNITY_PAGES } from './communityPages';
import { MenuRow } from './MenuRow';

/**
 * The code is what the state holds and what the caller receives. Each label is in its own
 * language, so that a reader can find it whatever is chosen now.
 */
const LANGUAGES = [
  { code: 'en', label: 'English' },
  { code: 'es', label: 'Español' },
  { code: 'fr', label: 'Français' },
  { code: 'de', label: 'Deutsch' },
  { code: 'ja', label: '日本語' },
  { code: 'zh', label: '中文' },
];

/**
 * The values are those of the setting, so a tab's value can go to the store as it is.
 */
const THEMES: { value: SettingsState['uiTheme']; label: string; icon: typeof lightIcon }[] = [
  { value: 'light', label: 'Light', icon: lightIcon },
  { value: 'dark', label: 'Dark', icon: darkIcon },
  { value: 'system', label: 'System', icon: systemIcon },
];

interface MainMenuProps {
  opensUp: boolean;
  /**
   * True while following someone else: Rename, Open and Reset are then disabled. Inbox, Help,
   * theme and language stay usable.
   */
  followLock: boolean;
  onRename(): void;
  /** Without it there is no library to open. */
  onOpenLibrary?(): void;
  onOpenInbox(): void;
  onHelp(): void;
  onReset(): void;
  /**
   * Called on each pick, even when that language is already chosen.
   */
  onLanguage(code: string): void;
}

/** The menu of the drawing and the app. */
export function MainMenu({
  opensUp,
  followLock,
  onRename,
  onOpenLibrary,
  onOpenInbox,
  onHelp,
  onReset,
  onLanguage,
}: MainMenuProps) {
  // The menu may be as tall as the screen without its insets and another 72. A height of 800 with
  // insets of 40 and 20 leaves 668.
  const { settled, insets } = usePlivex();
  // Being in a room blocks Open even for the host. Reset is blocked for guests alone, so it needs
  // the host check as well.
  const isInRoom = useCollabStore((room) => room.isInRoom);
  const isHost = useCollabStore(isRoomHost);
  // Held here: the rows go with the closed menu.
  const [language, setLanguage] = useVynStringState('chrome:MenuDropdown:language', 'en');
  // Whether the list of languages is unfolded. It is kept beside the language, so closing the menu
  // does not fold the list.
  const [isListOpen, setListOpen] = useVynBoolState('chrome:MenuDropdown:langOpen', false);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <IconButton icon={menuIcon} accessibilityLabel="Menu" />
      </DropdownMenuTrigger>
      <DropdownMenuContent
        side={opensUp ? 'top' : 'bottom'}
        align="start"
        sideOffset={6}
        maxHeight={settled.height - insets.top - insets.bottom - 72}
        style={styles.menu}
      >
        <MenuRow icon={renameIcon} label="Rename" disabled={followLock} onSelect={onRename} />
        {onOpenLibrary && (
          <MenuRow icon={openIcon} label="Open" disabled={followLock || isInRoom} onSelect={onOpenLibrary} />
        )}
        <InboxRow onSelect={onOpenInbox} />
        <MenuRow icon={helpIcon} label="Help" onSelect={onHelp} />
        <MenuRow
          icon={resetIcon}
          label="Reset"
          destructive
          disabled={followLock || (isInRoom && !isHost)}
          onSelect={onReset}
        />
        <DropdownMenuSeparator />
        <ControlRow label="Connect">
          {COMMUNITY_PAGES.map(({ name, url, icon }) => (
            <IconButton
              key={name}
              size="sm"
              icon={icon}
              accessibilityLabel={name}
              // A phone without a browser opens nothing.
              onPress={() => void Linking.openURL(url).catch(() => {})}
            />
          ))}
        </ControlRow>
        <DropdownMenuSeparator />
        <ThemeRow />
        <LanguageRows
          language={language}
          isOpen={isListOpen}
          onToggle={() => setListOpen((shown) => !shown)}
          onLanguage={(code) => {
            // The state is set first so that the check mark moves at once; the caller is told
            // after that.
            setLanguage(code);
            onLanguage(code);
          }}
        />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * A component of its own, so that a new count renders this row again and not the whole menu. At
 * zero the label carries no number.
 */
function InboxRow({ onSelect }: { onSelect(): void }) {
  const unread = useUnreadCount();
  return <MenuRow icon={inboxIcon} label={unread > 0 ? `Inbox · ${unread}` : 'Inbox'} onSelect={onSelect} />;
}

/**
 * The choice is read from the settings store and written back there, with no copy in the menu. The
 * setter is passed without its object, so it must work without 'this'.
 */
function ThemeRow() {
  const theme = useSettings((settings) => settings.uiTheme);
  return (
    <ControlRow label="Theme">
      <Tabs value={theme} onValueChange={settingsStore.setUiTheme} size="sm">
        <TabsList>
          {THEMES.map(({ value, label, icon }) => (
            <TabsTrigger key={value} value={value} aria-label={label}>
              <Icon as={icon} size={14} />
            </TabsTrigger>
          ))}
        </TabsList>
      </Tabs>
    </ControlRow>
  );
}

/**
 * Holds no state: the chosen code and the open flag come from the menu, which outlives these rows.
 */
interface LanguageRowsProps extends Pick<MainMenuProps, 'onLanguage'> {
  language: string;
  isOpen: boolean;
  onToggle(): void;
}

/**
 * The first row shows the current language and folds the list in and out; a code that is not in
 * the list shows as 'Language'. These rows keep the menu open, so the new check mark can be seen.
 * While the list is open, the current label appears twice, in the first row and in the list.
 */
function LanguageRows({ language, isOpen, onToggle, onLanguage }: LanguageRowsProps) {
  return (
    <>
      <MenuRow
        icon={languageIcon}
        label={LANGUAGES.find(({ code }) => code === language)?.label ?? 'Language'}
        keepsOpen
        onSelect={onToggle}
      >
        <Icon as={chevronIcon} size={14} style={isOpen && styles.turned} />
      </MenuRow>
      {isOpen &&
        LANGUAGES.map(({ code, label }) => (
          <MenuRow key={code} label={label} keepsOpen onSelect={() => onLanguage(code)}>
            {code === language && <Icon as={checkIcon} size={14} />}
          </MenuRow>
        ))}
    </>
  );
}

/**
 * A row that holds controls and is not itself pressable, unlike MenuRow.
 */
function ControlRow({ label, children }: { label: string; children: ReactNode }) {
  const styled = useStyled();
  return (
    <View style={styles.controlRow}>
      <Text style={styled(styles.label)}>{label}</Text>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  menu: { width: 264 },
  controlRow: { flexDirection: 'row', alignItems: 'center', minHeight: 40, paddingHorizontal: 10 },
  // The label takes the free width and so pushes the controls to the right end of the row.
  label: ({ theme, colors }) => ({ flex: 1, fontSize: theme.fontSize.body, color: colors['text-secondary'] }),
  turned: { transform: [{ rotate: '90deg' }] },
});
