import { Directive, ElementRef, inject } from '@angular/core';

/** Goes on the entries of a strip that is wider than a phone: the one that is chosen moves wholly into view. */
@Directive({ selector: '[vynShowChosen]', host: { '(click)': 'show()' } })
export class ShowChosenDirective {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected show(): void {
    this.host.scrollIntoView({ block: 'nearest', inline: 'center', behavior: 'smooth' });
  }
}
