import {
  Component,
  ElementRef,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';

import { moveFocus } from '@client/core/utils/web/move-focus';
import { ConnectionCommands } from '@client/orgs/org/connections/connection-commands';
import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { IconComponent } from '@client/ui-kit/icons';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';

import { ConnectionSetting } from './connection-settings';

let count = 0;

/** One setting of a connection, which is changed and saved by itself. */
@Component({
  selector: 'halvio-connection-setting-row',
  imports: [ButtonComponent, CollapseComponent, FadeComponent, IconComponent],
  templateUrl: './connection-setting-row.component.html',
  styleUrl: './connection-setting-row.component.scss',
})
export class ConnectionSettingRowComponent {
  readonly setting = input.required<ConnectionSetting>();
  readonly connection = input.required<ShownConnection>();
  readonly hasAmendment = input(false);

  private readonly commands = inject(ConnectionCommands);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly id = `halvio-connection-setting-${count++}`;

  protected readonly isEditable = computed(() => this.connection().connectionStatus === 'Active');
  protected readonly description = computed(() =>
    this.setting().describe(this.connection(), this.setting().isOn(this.connection())),
  );
  protected readonly isEditing = signal(false);
  protected readonly isSaving = signal(false);
  /** What the switch shows. It follows the connection, except while somebody sets it. */
  protected readonly isOn = linkedSignal<{ connection: ShownConnection; isEditing: boolean }, boolean>({
    source: () => ({ connection: this.connection(), isEditing: this.isEditing() }),
    computation: ({ connection, isEditing }, previous) =>
      previous && (isEditing || previous.source.connection === connection)
        ? previous.value
        : this.setting().isOn(connection),
  });

  private readonly editButton = viewChild<unknown, ElementRef<HTMLElement>>('edit', { read: ElementRef });

  /** Moves the focus, which would disappear with the buttons. */
  protected close(): void {
    this.isEditing.set(false);
    moveFocus(this.host, this.editButton()?.nativeElement);
  }

  protected async save(): Promise<void> {
    const connection = this.connection();
    this.isSaving.set(true);
    try {
      await this.setting().save(this.commands, connection.id, this.isOn());
      // The event may have come before the answer. It needn't have changed the setting, since the other org may have to
      // agree.
      if (this.connection() !== connection) {
        this.isOn.set(this.setting().isOn(this.connection()));
      }
      this.close();
    } catch {
      // After a failure, which a toast has told, the row stays as it is.
    } finally {
      this.isSaving.set(false);
    }
  }
}
