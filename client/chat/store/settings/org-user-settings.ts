import { computed, inject, signal } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { UserSettingsApi } from '@client/core/api/chat/user-settings-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { StillBelongs } from '@client/core/facade/generation';
import { Loader } from '@client/core/facade/loader';
import { Senders } from '@client/core/http/senders';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { ThemeMode, ThemePersistenceHook, ThemeService } from '@client/ui-kit/theme/theme.service';
import { HalvioUserSettings } from '@common/protocol/chat-records';
import { Permission } from '@common/protocol/permission';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';

const SERVER_MODES = { light: 'Light', dark: 'Dark', system: 'System' } as const;
const CLIENT_MODES = { Light: 'light', Dark: 'dark', System: 'system' } as const;

/** The theme in the form that the settings have. */
function themeSettings(family: string, mode: ThemeMode) {
  return {
    themeFamily: family.charAt(0).toUpperCase() + family.slice(1),
    themeMode: SERVER_MODES[mode],
  } satisfies HalvioUserSettings;
}

/**
 * What the person chose for this org: the order of the spaces, and the theme. The service takes only the
 * whole record, so it has to be loaded before anything is saved, and one change waits for the other.
 */
export class OrgUserSettings {
  private readonly api = inject(UserSettingsApi);
  private readonly auth = inject(AuthFacade);
  private readonly theme = inject(ThemeService);
  private readonly mayRead = this.auth.hasPermission(Permission.ReadMyInternalChats);
  private readonly commands: StoreCommands;

  private readonly record: Loader<''>;
  private lastSave: Promise<unknown> = Promise.resolve();
  /** Changes by this person that are still being saved. */
  private readonly unsaved = signal<readonly HalvioUserSettings[]>([]);

  constructor(private readonly store: ChatStore) {
    this.commands = new StoreCommands(store);
    this.record = store.loader({
      read: () => this.api.getHalvioUserSettings(),
      held: () => store.state.orgHalvioUserSettings(),
      write: (settings) => {
        patchState(store.state, { orgHalvioUserSettings: settings });
        this.applyTheme(settings);
      },
      failure: 'There was an error getting the user settings.',
      isShown: () => true,
    });
  }

  /** The settings together with the changes that are still being saved. */
  readonly shown = computed((): HalvioUserSettings =>
    Object.assign({}, this.store.state.orgHalvioUserSettings(), ...this.unsaved()),
  );

  readonly socketHandlers: ServerEventHandlers = {
    HalvioSettingsUpdated: ({ halvioOrientation, halvioOrder, themeFamily, themeMode }) => {
      const before = this.store.state.orgHalvioUserSettings();
      const news = { halvioOrientation, halvioOrder, themeFamily, themeMode };
      const named = Object.entries(news).filter(([, value]) => value !== undefined);
      // The event may name only some of the settings; the record counts as known only once it has been read.
      patchState(this.store.state, { orgHalvioUserSettings: { ...before, ...Object.fromEntries(named) } });
      // While a change of the person is still being saved, an event about an earlier one must not undo it.
      if (
        this.unsaved().length === 0 &&
        themeFamily &&
        (themeFamily !== before.themeFamily || themeMode !== before.themeMode)
      ) {
        this.applyTheme({ themeFamily, themeMode });
      }
    },
  };

  readonly getHalvioUserSettings = (): Promise<void> => this.record.load();

  /** Resolves to false without sending anything when the rest of the record can't be loaded. */
  readonly patchHalvioUserSettings = (change: HalvioUserSettings): Promise<boolean> => {
    const belongs = this.store.generation.ofCommand();
    const save = this.lastSave.then(() => belongs() && this.save(change, belongs));
    this.unsaved.update((unsaved) => [...unsaved, change]);
    this.lastSave = save.catch(() => undefined).finally(() => this.settle(change));
    return save;
  };

  private async save(change: HalvioUserSettings, belongs: StillBelongs): Promise<boolean> {
    // The person may have gone to another org while the settings were being loaded.
    if (!(await this.ensureLoaded()) || !belongs()) {
      return false;
    }
    const settings = { ...this.store.state.orgHalvioUserSettings(), ...change };
    await this.commands.run({
      send: () => this.api.updateHalvioUserSettings(settings),
      failure: 'There was an error updating the user settings.',
      done: () =>
        patchState(this.store.state, ({ orgHalvioUserSettings }) => ({
          orgHalvioUserSettings: { ...orgHalvioUserSettings, ...change },
        })),
    });
    return true;
  }

  private settle(change: HalvioUserSettings): void {
    this.unsaved.update((unsaved) => unsaved.filter((one) => one !== change));
  }

  private async ensureLoaded(): Promise<boolean> {
    if (this.mayRead()) {
      await this.record.load();
    }
    return this.record.status() === 'there';
  }

  private applyTheme({ themeFamily, themeMode = 'Light' }: HalvioUserSettings): void {
    if (themeFamily) {
      this.theme.applyFromServer(themeFamily.toLowerCase(), CLIENT_MODES[themeMode]);
    } else {
      this.theme.applyLegacyGlobalTheme();
    }
  }
}

/** Saves the theme in the settings of this org and, if asked, of all others. */
export class ThemePersistence implements ThemePersistenceHook {
  private readonly api = inject(UserSettingsApi);
  private readonly auth = inject(AuthFacade);
  private readonly senders = inject(Senders);
  private readonly commands: StoreCommands;
  readonly currentOrgId = this.auth.currentOrgId;

  constructor(
    store: ChatStore,
    private readonly settings: OrgUserSettings,
  ) {
    this.commands = new StoreCommands(store);
  }

  async saveThemeForCurrentOrg(family: string, mode: ThemeMode): Promise<boolean> {
    return (
      Boolean(this.auth.currentOrgId()) && this.settings.patchHalvioUserSettings(themeSettings(family, mode))
    );
  }

  /** Toasts tell of every failure. */
  async saveThemeForAllOrgs(family: string, mode: ThemeMode): Promise<void> {
    const asSender = this.senders.fixed();
    try {
      if (await this.saveThemeForCurrentOrg(family, mode)) {
        await this.commands.run({
          send: () => asSender(() => this.api.applyThemeToAllOrgs()),
          success: 'Theme applied to all organizations.',
          failure: 'There was an error applying the theme to all organizations.',
        });
      }
    } catch {
      // A toast has reported the failure.
    }
  }
}
