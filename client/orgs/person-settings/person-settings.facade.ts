import { Service, computed, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { BaseFacade } from '@client/core/facade/base-facade';
import { StillBelongs } from '@client/core/facade/generation';
import { Feedback } from '@client/core/feedback/feedback';
import { replaceNewest } from '@client/core/http/replace-newest';
import { AsSender, Senders } from '@client/core/http/senders';
import { ServerEvents } from '@client/core/socket/server-events';
import { ArrowUpBehavior, NameDisplayPreference, PersonSettings } from '@common/protocol/people-records';

import { PersonSettingsApi } from './person-settings-api';
import { PersonSettingsChange, mayHaveStoppedHiding, withChange, withPushed } from './person-settings';

interface PersonSettingsState {
  /** The settings as the service has them. */
  readonly saved: PersonSettings;
  /** Changes that are still being saved, in order. They are shown already. */
  readonly unsaved: readonly PersonSettingsChange[];
}

/**
 * The settings that follow the signed-in person into every org. The service takes only the whole record, so
 * it is read again before a change is sent: another window may have changed the rest.
 */
@Service()
export class PersonSettingsFacade extends BaseFacade<PersonSettingsState> {
  private readonly api = inject(PersonSettingsApi);
  private readonly feedback = inject(Feedback);
  private readonly senders = inject(Senders);

  readonly state = this.initState({ saved: {}, unsaved: [] });

  readonly personSettings = computed((): PersonSettings =>
    this.state.unsaved().reduce(withChange, this.state.saved()),
  );
  readonly nameDisplayPreference = this.setting('nameDisplayPreference', NameDisplayPreference.FullName);
  readonly autoDetectTimezone = this.setting('autoDetectTimezone', true);
  readonly timezone = this.setting('timezone', Intl.DateTimeFormat().resolvedOptions().timeZone);
  readonly autoHideInactiveDmsDays = this.setting('autoHideInactiveDmsDays', null);
  readonly enableReducedMotion = this.setting('enableReducedMotion', false);
  readonly arrowUpBehavior = this.setting('arrowUpBehavior', ArrowUpBehavior.Edit);
  readonly autoCompleteTodoGroups = this.setting('autoCompleteTodoGroups', false);
  readonly pinnedEmojis = this.setting('pinnedEmojis', []);

  private readonly record = this.loader<string, PersonSettings>({
    read: () => this.api.getPersonSettings(),
    write: (saved) => patchState(this.state, { saved }),
    failure: 'There was an error getting person settings.',
    held: () => this.state.saved(),
    isShown: () => true,
  });
  /** Until the record is there, its lists look empty. Don't build new ones on them. */
  readonly status = computed(() => this.record.firstStatus());
  private lastSave: Promise<void> = Promise.resolve();

  constructor() {
    super();
    inject(ServerEvents).on({
      PersonSettingsUpdated: (pushed) => {
        const isUnclear = mayHaveStoppedHiding(this.state.saved(), pushed);
        patchState(this.state, ({ saved }) => ({ saved: withPushed(saved, pushed) }));
        if (isUnclear) {
          void this.record.refresh();
        }
      },
    });
    this.initData();
  }

  override initData(): void {
    void this.loadPersonSettings();
  }

  override reset(): void {
    super.reset();
    this.lastSave = Promise.resolve();
  }

  loadPersonSettings(): Promise<void> {
    return this.record.refreshOrJoin();
  }

  /**
   * Shows the change at once, and saves it after earlier ones. Fields that aren't named stay as they are.
   */
  async updatePersonSettings(change: PersonSettingsChange, successMessage: string): Promise<void> {
    const [asSender, belongs] = [this.senders.fixed(), this.generation.ofCommand()];
    patchState(this.state, ({ unsaved }) => ({ unsaved: [...unsaved, change] }));
    const save = this.lastSave.then(() => this.save(change, asSender, belongs));
    this.lastSave = save.catch(() => undefined);
    await save;
    this.feedback.showSuccess(successMessage);
  }

  private async save(change: PersonSettingsChange, asSender: AsSender, belongs: StillBelongs): Promise<void> {
    try {
      await replaceNewest(
        () => asSender(() => this.api.getPersonSettings()),
        (newest) => withChange(newest, change),
        (changed) => asSender(() => this.api.updatePersonSettings(changed)),
      );
      if (belongs()) {
        patchState(this.state, ({ saved }) => ({ saved: withChange(saved, change) }));
      }
    } catch (error) {
      if (belongs()) {
        this.feedback.showError('There was an error updating person settings.', error);
      }
      throw error;
    } finally {
      patchState(this.state, ({ unsaved }) => ({ unsaved: unsaved.filter((entry) => entry !== change) }));
    }
  }

  private setting<Field extends keyof PersonSettings & string, Default>(field: Field, byDefault: Default) {
    return computed(
      () => (this.personSettings()[field] ?? byDefault) as NonNullable<PersonSettings[Field]> | Default,
    );
  }
}
