import { Component, type OnInit } from '@angular/core';
import type { MatchQuestion } from '@contract/questions';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreQuestionBaseComponent } from '@core/question/question-base';

@Component({
  selector: 'addon-qtype-match',
  imports: [CoreFormatTextDirective],
  templateUrl: './match.html',
  styleUrl: './match.scss',
})
export class AddonQtypeMatchComponent extends CoreQuestionBaseComponent<MatchQuestion> implements OnInit {
  constructor() {
    super('AddonQtypeMatchComponent');
  }

  ngOnInit(): void {
    this.initMatchComponent();
  }
}
