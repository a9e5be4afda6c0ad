/** Without tones, all syllables of Chinese, and few others. */
const syllable =
  '(?:[bcdfghj-np-tw-z]|[csz]h)?(?:a(?:i|o|ng?)?|e(?:i|r|ng?)?|o(?:u|ng)?|i(?:an?g?|ao|e|u|ng?|ong)?|u(?:an?g?|ai|o|i|n|e)?)';
const pinyin = new RegExp(`^(?:${syllable}){1,2}$`);
const pinyinSurnames = new Set(
  (
    'wang li zhang liu chen yang huang zhao wu zhou xu sun ma zhu hu guo he lin gao luo zheng liang xie song tang han feng ' +
    'deng cao peng zeng xiao tian dong pan yuan cai jiang yu du ye cheng wei su lu lyu ding ren shen yao cui zhong tan fan ' +
    'jin shi liao dai jia xia qiu fang hou zou xiong meng qin bai yan xue lei hao kong mao shao wan gu lai wen qian'
  ).split(' '),
);

/** Whether Latin names can be Chinese ones: Wei Wang, but neither Anna Lee nor Wei Berger. */
export const arePinyin = (givenNames: readonly string[], surnames: readonly string[]) =>
  surnames.some((name) => pinyinSurnames.has(name)) && givenNames.some((name) => pinyin.test(name));
